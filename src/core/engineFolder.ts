/** Folder of the engine builds and of the engine data. */
export const ENGINE_BASE_PATH = '/engine/main_20260908'
