/** What was chosen in a file field, which then forgets it: the same file can be chosen again. */
export function takeChosenFiles({ target }: Event): File[] {
  if (!(target instanceof HTMLInputElement)) return []
  const files = [...(target.files ?? [])]
  target.value = ''
  return files
}
