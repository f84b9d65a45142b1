import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import type { SectionFile } from '@fendles/core/editor-messages/pageSections'
import { fileExtension } from '@fendles/core/files/filePaths'
import { formatClock } from '@fendles/core/wording/formatClock'
import type { Thumbnail } from './useThumbnails'

const TILES_PER_ROW = 3

/** Upload progress is shown in steps of this size, because every change redraws all tiles. */
const PROGRESS_STEP = 0.1

type TileData = {
  /** In the same order as the tiles. */
  thumbnails: readonly Thumbnail[]
  /** The upload progress of each file, from 0 to 1. */
  uploadProgress: ReadonlyMap<string, number>
}

/**
 * The files to show as tiles. The last tile represents all files that don't fit. If one of these couldn't be uploaded,
 * the tile shows that one.
 */
export function tiledFiles(files: readonly NoteFile[]): NoteFile[] {
  const rest = files.slice(TILES_PER_ROW - 1)
  const last = rest.find(({ upload }) => upload === 'failed') ?? rest[0]
  return [...files.slice(0, TILES_PER_ROW - 1), ...(last ? [last] : [])]
}

/** How many files a tile represents, including the one it shows. Null for a single file. */
function filesBehind(files: readonly NoteFile[], tileIndex: number): number | null {
  return tileIndex === TILES_PER_ROW - 1 && files.length > TILES_PER_ROW
    ? files.length - TILES_PER_ROW + 1
    : null
}

export function noteFileTiles(
  files: readonly NoteFile[],
  { thumbnails, uploadProgress }: TileData,
): SectionFile[] {
  return tiledFiles(files).map((file, index) => {
    const thumbnail = thumbnails[index]
    const more = filesBehind(files, index)
    const hasPicture = file.kind === 'image' || file.kind === 'video'
    return {
      id: file.id,
      label:
        more === null || file.upload === 'failed'
          ? fileLabel(file, thumbnail)
          : `${more} more files, tap to open`,
      picture: typeof thumbnail === 'object' ? thumbnail.data : null,
      type: more !== null || (hasPicture && thumbnail !== 'missing') ? '' : fileType(file),
      name: hasPicture || more !== null ? null : fileName(file),
      length: file.kind === 'video' && more === null ? lengthOf(file) : null,
      state: file.upload ?? 'sent',
      part: sentPart(uploadProgress, file.id),
      more,
    }
  })
}

export function sentPart(uploadProgress: TileData['uploadProgress'], id: string): number {
  return Math.floor((uploadProgress.get(id) ?? 0) / PROGRESS_STEP) * PROGRESS_STEP
}

export function fileLabel(
  { kind, upload, problem, ...file }: NoteFile,
  thumbnail?: Thumbnail,
): string {
  if (upload === 'failed') {
    const why = problem ? `: ${problem}` : ''
    return `${FAILED_NAMES[kind]} not uploaded${why} Tap for options`
  }
  const uploading = upload === 'waiting' ? ', uploading' : ''
  if (kind === 'image') {
    if (thumbnail === 'missing') return 'Attached image that can’t be shown'
    return `Attached image${uploading || ', tap to open'}`
  }
  if (kind === 'video') {
    const length = lengthOf(file)
    return `Attached video${length && `, ${length}`}${uploading || ', tap to play'}`
  }
  return `Attached ${fileType(file)} file, ${fileName(file)}${uploading}`
}

const FAILED_NAMES = { image: 'Photo', video: 'Video', pdf: 'File', file: 'File' }

const lengthOf = ({ durationSec }: Pick<NoteFile, 'durationSec'>) =>
  durationSec ? formatClock(durationSec) : ''

type Named = Pick<NoteFile, 'name' | 'mime'>

export function fileType({ name, mime }: Named): string {
  const ending = name?.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : ''
  return (ending || fileExtension(mime)).slice(0, 5).toUpperCase()
}

export const fileName = ({ name }: Pick<NoteFile, 'name'>) => name || 'File'
