import type { NoteFile } from '@fendles/client/reads/noteFiles'
import { openPage } from './openPage'

export function openFile({ id, noteId }: Pick<NoteFile, 'id' | 'noteId'>): void {
  openPage(`/note/${noteId}/file/${id}`)
}
