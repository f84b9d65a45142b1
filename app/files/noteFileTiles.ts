import type { NoteFile } from '@fendles/client/reads/noteFiles'
import type { SectionFile } from '@fendles/core/editor-messages/pageSections'
import { fileExtension } from '@fendles/core/files/filePaths'
import { formatClock } from '@fendles/core/links/momentLinks'
import type { Thumbnail } from './useThumbnails'

/** As many as fit side by side. */
export const TILES = 3

/** Each step draws all tiles anew. */
const PROGRESS_STEP = 0.1

type Known = {
  /** Of the tiles, in their order. */
  thumbnails: readonly Thumbnail[]
  /** How much has left of each file that is being sent. */
  sent: ReadonlyMap<string, number>
}

/** The tiles of a note's files. The last one stands for all that don't fit. */
export function noteFileTiles(files: readonly NoteFile[], known: Known): SectionFile[] {
  return files.slice(0, TILES).map((file, at) => {
    const thumbnail = known.thumbnails[at]
    const more = at === TILES - 1 && files.length > TILES ? files.length - TILES + 1 : null
    const part = known.sent.get(file.id) ?? 0
    const hasPicture = file.kind === 'image' || file.kind === 'video'
    return {
      id: file.id,
      label: fileLabel(file, thumbnail),
      picture: typeof thumbnail === 'object' ? thumbnail.data : null,
      type: more !== null || (hasPicture && thumbnail !== 'missing') ? '' : fileType(file),
      name: hasPicture || more !== null ? null : fileName(file),
      length: file.kind === 'video' && more === null ? lengthOf(file) : null,
      state: file.upload ?? 'sent',
      part: Math.floor(part / PROGRESS_STEP) * PROGRESS_STEP,
      more,
    }
  })
}

export function fileLabel(
  { kind, upload, problem, ...file }: NoteFile,
  thumbnail: Thumbnail = undefined,
): string {
  if (upload === 'failed') {
    const why = problem ? `: ${problem}` : ''
    return `${FAILED_NAMES[kind]} not uploaded${why} Tap for options`
  }
  const still = upload === 'waiting' ? ', uploading' : ''
  if (kind === 'image') {
    if (thumbnail === 'missing') return 'Attached image that can’t be shown'
    return `Attached image${still || ', tap to open'}`
  }
  if (kind === 'video') {
    const length = lengthOf(file)
    return `Attached video${length && `, ${length}`}${still || ', tap to play'}`
  }
  return `Attached ${fileType(file)} file, ${fileName(file)}${still}`
}

const FAILED_NAMES = { image: 'Photo', video: 'Video', pdf: 'File', file: 'File' }

const lengthOf = ({ durationSec }: Pick<NoteFile, 'durationSec'>) =>
  durationSec ? formatClock(durationSec) : ''

type Named = Pick<NoteFile, 'name' | 'mime'>

/** "PDF": how its name ends, or else what its type says. */
export function fileType({ name, mime }: Named): string {
  const ending = name?.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : ''
  return (ending || fileExtension(mime)).slice(0, 5).toUpperCase()
}

export const fileName = ({ name }: Pick<NoteFile, 'name'>) => name || 'File'
