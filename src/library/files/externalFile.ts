interface FileNames {
  name: string
  /** Name of the folder that it lies in. */
  folder: string
}

/** A file of a folder that the user opened for good. */
export interface FolderFile extends FileNames {
  root: string
  path: string
  /** Path of its folder. */
  parent: string
}

/** A file that another application handed over. */
export interface HandedFile extends FileNames {
  absPath: string
}

/** Where a file of this device is written back to. */
export type ExternalFile = (FolderFile | HandedFile) & {
  /** As it was read: a file that has changed since isn't written over. */
  revision: string
  /** Whether the application can write its form without losing anything. */
  writableFormat?: boolean
}
