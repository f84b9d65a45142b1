import { download } from '../api/download'
import type { ShareArchive } from './shareArchive'

/** In browsers a download like any other. */
export const shareArchive: ShareArchive = async ({ path, name }) => {
  const archive = await download(path)
  if (archive.size === 0) {
    throw new Error('The export was empty. Your note was not changed. Try again.')
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(archive)
  link.download = `${name}.zip`
  link.click()
  // The browser reads it only after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
