import type { DraftFile } from '@fendles/client/note-text/unfinishedNote'

/** How a file of that type is drawn. */
export function fileKind(mime: string): DraftFile['kind'] {
  if (mime.startsWith('image/')) return 'image'
  if (mime.startsWith('video/')) return 'video'
  return mime === 'application/pdf' ? 'pdf' : 'file'
}
