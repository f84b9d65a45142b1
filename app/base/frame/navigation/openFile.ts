import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { openPage } from './openPage'

/** `page` is the page of the document to show first. */
export function openFile(
  { id, noteId }: Pick<NoteFile, 'id' | 'noteId'>,
  page: number | null = null,
): void {
  openPage({ pathname: `/note/${noteId}/file/${id}`, params: page === null ? {} : { page } })
}
