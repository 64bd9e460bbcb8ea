/** Functions that the server may switch off for a while. */
export function useRemoteFeatures() {
  /** The cloud panel's way to switch lookups on. */
  function enableChessDbQuery(): void {}

  return { enableChessDbQuery }
}
