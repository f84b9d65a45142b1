import { makeRead, type Read } from './makeRead'

export type NotePageRow = {
  title: string | null
  createdAt: string
  status: string
}

/** What a note's page tells besides its words. Those are long, and change with every pause. */
export function notePageRead(noteId: string): Read<NotePageRow> {
  return makeRead(
    `SELECT title, created_at AS createdAt, status FROM items WHERE id = ? AND deleted_at IS NULL`,
    [noteId],
  )
}

export function noteWordsRead(noteId: string): Read<{ title: string | null; content: string }> {
  return makeRead('SELECT title, content FROM items WHERE id = ?', [noteId])
}
