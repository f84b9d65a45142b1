import { useRead } from '@fendles/app/base/library/useRead'
import { useThumbnails } from '@fendles/app/parts/files/useThumbnails'
import { isInNote, noteFilesRead } from '@fendles/client/reads/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { pictureOfSource } from '../cards/source/pictureOfSource'
import { useNoteSource } from '../cards/source/useNoteSource'

const PICTURES = ['image', 'video']

/** The URL of a picture for a note. Null if there is none, undefined while loading. */
export function useNotePicture(noteId: NoteId): string | null | undefined {
  const files = useRead(noteFilesRead(noteId))
  const source = useNoteSource(noteId)
  const picture = files.data.find((file) => isInNote(file) && PICTURES.includes(file.kind))
  const [thumbnail] = useThumbnails(picture ? [picture] : [])
  if (picture && thumbnail !== 'missing') return thumbnail?.data
  const isKnown = [files, source].every(({ isFetched, isError }) => isFetched || isError)
  return isKnown ? pictureOfSource(source.data) : undefined
}
