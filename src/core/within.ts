/** Waits for the end of something, but not for ever: nothing is answered when the time is over. */
export async function within<Result>(
  ms: number,
  task: Promise<Result>,
): Promise<Result | undefined> {
  let timeout: ReturnType<typeof setTimeout> | undefined
  const patience = new Promise<undefined>((resolve) => {
    timeout = setTimeout(() => resolve(undefined), ms)
  })
  try {
    return await Promise.race([task, patience])
  } finally {
    clearTimeout(timeout)
  }
}
