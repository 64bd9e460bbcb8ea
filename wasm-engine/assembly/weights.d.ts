/** The network's numbers, 2 bytes for each character; build.mjs writes the module from network.bin. */
export declare const WEIGHTS: string
