import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { sameAddress } from '@fendles/core/links/webAddress'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import { note_text_changes } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { mayBeFiledAgain } from '../filing/fileNewNote'
import { refreshNote, writeNote } from '../notes/changeNoteText'
import type { AccountRows } from '../storage/accountRows'

/**
 * Replaces a note's bare address with a link that shows the page's title. Does this only once, because the person may
 * undo it, and only if the note contains nothing else. Returns whether the note should be filed again.
 */
export function nameLink(
  { rows, now }: { rows: AccountRows; now: string },
  noteId: NoteId,
  { link, title }: { link: string; title: string },
): boolean {
  const note = refreshNote(rows, noteId, now)
  const isBare = note && sameAddress(note.content.trim(), link) && !note.title?.trim()
  const named = Sql`"item_id" = ? AND "kind" = 'link_named'`
  if (!isBare || rows.where(note_text_changes, named, noteId).length > 0) return false

  const { content: before } = note
  const address = before.trim()
  const children = [{ type: 'text' as const, text: clipTitle(title) }]
  const after = serializeMarkdown({
    blocks: [{ type: 'paragraph', children: [{ type: 'link', href: address, children }] }],
  })
  const body = [{ from: 0, to: before.length, insert: after }]
  // With the title, the server may find a better fendle for the note.
  const isFiledAnew = mayBeFiledAgain(rows, note)
  const row = { classification_status: isFiledAnew ? 'pending' : undefined, updated_at: now }
  writeNote({ rows, now }, note, { body, writer: 'pipeline', row })
  rows.insert(note_text_changes, {
    id: newId(),
    item_id: noteId,
    kind: 'link_named',
    before_content: before,
    after_content: after,
    created_at: now,
    updated_at: now,
  })
  return isFiledAnew
}
