import { isInNote, noteFilesRead } from '@fendles/client/reads/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { useRead } from '../../../base/library/useRead'
import { useThumbnails } from '../../../parts/files/useThumbnails'
import { mediaPlan } from '../cards/source/mediaPlan'
import { useNoteSource } from '../cards/source/useNoteSource'

const PICTURES = ['image', 'video']

/**
 * The address of the picture that stands for a note: its own first one, or that of its source. Null
 * where it has none, undefined while that isn't known.
 */
export function useNotePicture(noteId: NoteId): string | null | undefined {
  const files = useRead(noteFilesRead(noteId))
  const source = useNoteSource(noteId)
  const own = files.data.find((file) => isInNote(file) && PICTURES.includes(file.kind))
  const [thumbnail] = useThumbnails(own ? [own] : [])
  if (own && thumbnail !== 'missing') return thumbnail?.data
  const isKnown = [files, source].every(({ isFetched, isError }) => isFetched || isError)
  return isKnown ? pictureOf(source.data) : undefined
}

function pictureOf(source: NoteSource | null): string | null {
  for (const block of mediaPlan(source?.media ?? [])) {
    if (block.kind === 'picture') return block.picture.url
    if (block.kind === 'video' && block.poster) return block.poster.url
  }
  return null
}
