import type { NoteFile } from '@fendles/client/reads/noteFiles'
import { router } from 'expo-router'

export function openFile({ id, noteId }: Pick<NoteFile, 'id' | 'noteId'>): void {
  router.push(`/note/${noteId}/file/${id}`)
}
