import type { LibraryFiles } from './libraryFiles'

type ServerFile = {
  path: string
  url: string
  /** Null for a file from before sizes were known. */
  byteSize: number | null | undefined
}

/**
 * Keeps a file of the server on this device. Some networks answer every request with their own sign-in
 * page, which would then stand in for the file for good.
 */
export async function copyFromServer(
  files: LibraryFiles,
  { path, url, byteSize }: ServerFile,
): Promise<void> {
  const copied = await files.copyIn(path, url)
  if (byteSize === null || byteSize === undefined || copied === byteSize) return
  await files.remove(path)
  throw new Error(`Got ${copied} bytes instead of a file of ${byteSize}.`)
}
