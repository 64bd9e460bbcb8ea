/**
 * Older browsers drop the cause that an error is made with: it is for the console alone, and the type check knows no way
 * to read it. An error whose cause matters keeps it in a field of its own.
 */
interface ErrorOptions {
  cause?: unknown
}

interface ErrorConstructor {
  new (message?: string, options?: ErrorOptions): Error
}
