/**
 * Makes an operation safe to call from the engine's own road: a fault in it ends nothing but itself, and
 * shows up a moment later as an uncaught error.
 */
export function contained<Args extends unknown[], Result>(
  operation: (...args: Args) => Result,
): (...args: Args) => Result | undefined {
  return (...args) => {
    try {
      return operation(...args)
    } catch (error) {
      setTimeout(() => {
        throw error
      })
      return undefined
    }
  }
}
