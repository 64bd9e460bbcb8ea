import type { Router } from 'vue-router'
import { platform } from '@/services/platform'
import type { NativeFolderAccess } from '@/services/platform/adapter'
import { useLocalLibraryStore } from '@/stores/localLibrary'
import { filesTabQuery } from '../filesTabQuery'
import { forgetRecentFilesOfRoot } from './recentFiles'

/** A folder of this device that the user let the application into. */
export interface PickedFolder {
  root: { id: string; name: string }
  /** It was let in before, and stays so. */
  existed: boolean
  /** A folder inside; without it the whole. */
  path?: string
  name?: string
}

/** Only called where the platform has folders. */
export function folderAccess(): NativeFolderAccess {
  const { nativeFolderAccess } = platform
  if (!nativeFolderAccess) throw new Error('This platform opens no folders')
  return nativeFolderAccess
}

/** null when the user picks none. */
export async function pickFolder(): Promise<PickedFolder | null> {
  const access = folderAccess()
  const { items } = await access.roots()
  const { id, name, cancelled } = await access.pick()
  if (cancelled || !id) return null
  return { root: { id, name }, existed: items.some((root) => root.id === id) }
}

/** Answers whether a folder was opened. */
export async function openFolderInFilesTab(
  router: Router,
  { beforeNavigate = () => {} }: { beforeNavigate?: () => void } = {},
): Promise<boolean> {
  const picked = await pickFolder()
  if (!picked) return false
  await useLocalLibraryStore().refreshFolders()
  beforeNavigate()
  await router.push({ path: '/records', query: filesTabQuery({ root: picked.root.id }) })
  return true
}

export async function forgetFolder(rootId: string): Promise<void> {
  await folderAccess().forget({ root: rootId })
  forgetRecentFilesOfRoot(rootId)
  await useLocalLibraryStore()
    .refreshFolders()
    .catch(() => {})
}
