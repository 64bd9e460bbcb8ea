/** What the loader offers. The compiler names the imports after this file and its functions. */

/** Milliseconds on a clock that all threads share. */
export declare function now(): f64

/** Empties the output buffer, in the builds that search inside the command; else does nothing. */
export declare function drain(): void
