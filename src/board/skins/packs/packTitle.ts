const GENERIC_FOLDER_NAMES: ReadonlySet<string> = new Set([
  'default',
  'skin',
  'skins',
  'theme',
  '皮肤',
  '新建文件夹',
])

/** The folder's name, or the one above where it says nothing. */
export function folderTitle(dir: string): string {
  const [name = 'skin', parent] = dir.split('/').filter(Boolean).toReversed()
  return parent && GENERIC_FOLDER_NAMES.has(name.toLowerCase()) ? parent : name
}

/** "shop_Wood × Classic" names a board and its pieces; any other title is for both. */
export function splitPackTitle(title: string): { board: string; piece: string } {
  const whole = title.trim()
  const [board, piece, ...more] = whole.split(/[×✕]/).map((part) => part.trim())
  if (!board || !piece || more.length > 0) return { board: whole, piece: whole }
  return { board: board.slice(board.lastIndexOf('_') + 1).trim() || board, piece }
}
