import { derivedId } from '@fendles/core/ids/derivedId'
import type { NoteId } from '@fendles/core/ids/recordId'
import { named_things } from '@fendles/core/schema/noteTables'
import type { NamedThingMatch } from '@fendles/core/wire/namedThings'
import { sourceOf } from '../sources/sourceRows'
import type { AccountRows } from '../storage/accountRows'
import type { Context } from './recipeRecords'
import type { Note } from './recipesOfNote'

const idOf = (noteId: NoteId) => derivedId(`fendles:recipe-of-note:${noteId}`)

/** Shows on the note's cards that its recipe is being read or couldn't be read. */
export function showUnread(
  { rows, now }: Context,
  note: Pick<Note, 'id' | 'title'>,
  status: 'looking' | 'none',
  noneReason?: NamedThingMatch['noneReason'],
): void {
  const id = idOf(note.id)
  const source = sourceOf(rows, note.id)
  const before = rows.find(named_things, id)
  const title = source?.title ?? note.title ?? undefined
  const isSame = before?.status === status && before.deleted_at === null
  if (isSame && status === 'looking') return
  rows.save(named_things, {
    id,
    item_id: note.id,
    said_as: title ?? '',
    kind: 'recipe',
    ordinal: 0,
    status,
    match: { title, url: source?.url ?? undefined, noneReason, checkedAt: now },
    decided_by: 'finder',
    // If the person asks again, show the result even if they dismissed an earlier one.
    verdict: status === 'looking' ? null : before?.verdict,
    created_at: before?.created_at ?? now,
    updated_at: now,
    deleted_at: null,
  })
}

export function hideUnread({ rows, now }: Context, noteId: NoteId): void {
  const id = idOf(noteId)
  const gone = { deleted_at: now, updated_at: now }
  if (rows.find(named_things, id)?.deleted_at === null) rows.update(named_things, id, gone)
}

/** Whether somebody is waiting for the recipes of a note, or would be if the AI model hadn't failed to answer. */
export function isLookedFor(rows: AccountRows, noteId: NoteId): boolean {
  const row = rows.find(named_things, idOf(noteId))
  if (row?.deleted_at !== null) return false
  const match: NamedThingMatch = JSON.parse(row.match ?? '{}')
  return row.status === 'looking' || match.noneReason === 'failed'
}
