/** A slow processor on a mobile network. */
export const CHEAP_PHONE = {
  name: 'phone',
  viewport: { width: 390, height: 844 },
  slowdown: 4,
  network: { offline: false, latency: 60, downloadThroughput: 1.2e6, uploadThroughput: 4e5 },
}

/** Makes a page as slow as the one it stands for. */
export async function slowDown(session, { slowdown, network }) {
  await session.send('Network.enable')
  if (network) await session.send('Network.emulateNetworkConditions', network)
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
}
