import { download } from '../api/download'
import { saveDownload } from './saveDownload.web'
import type { ShareArchive } from './shareArchive'

/** In browsers a download like any other. */
export const shareArchive: ShareArchive = async ({ path, name }) => {
  const archive = await download(path)
  if (archive.size === 0) {
    throw new Error('The export was empty. Your note was not changed. Try again.')
  }
  saveDownload(archive, `${name}.zip`)
}
