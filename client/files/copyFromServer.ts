import type { Download, LibraryFiles } from './libraryFiles'

type ServerFile = {
  path: string
  url: string
  /** Null or undefined if the size is unknown. */
  byteSize: number | null | undefined
}

/**
 * Checks the file's size, because some networks answer every request with their own sign-in page, which would be saved
 * instead of the file.
 */
export async function copyFromServer(
  files: LibraryFiles,
  { path, url, byteSize }: ServerFile,
  request?: Download,
): Promise<void> {
  const copied = await files.copyIn(path, url, request)
  if (byteSize === null || byteSize === undefined || copied === byteSize) return
  await files.remove(path)
  throw new Error(`Got ${copied} bytes instead of a file of ${byteSize}.`)
}
