import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { normalizeThingName } from '@fendles/core/ids/textFolding'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import type { AccountRows } from '../storage/accountRows'

type FoundThing = {
  kind: ThingKind
  name: string
  attributes?: object
  /** Where the note speaks of it. */
  at: { charStart?: number; charEnd?: number }
}

/**
 * Links a note with a thing that it names, which is made if the library doesn't have it. Null for
 * what the person has taken off this note or out of the library: it doesn't come back.
 */
export function saveFoundThing(
  { rows, now }: { rows: AccountRows; now: string },
  note: { id: NoteId; content: string },
  { kind, name, attributes = {}, at }: FoundThing,
): ThingId | null {
  const normalizedName = normalizeThingName(name)
  const known = rows
    .where(things, '"normalized_name" = ? AND "kind" = ?', normalizedName, kind)
    .sort((a, b) => Number(a.deleted_at !== null) - Number(b.deleted_at !== null))[0]
  if (known && known.deleted_at !== null) return null
  const id = known?.id ?? newId()
  const link = rows.find(thingLinks, pairId(note.id, id))
  if (link) return link.deleted_at === null ? id : null
  const times = { created_at: now, updated_at: now }
  if (!known) {
    const row = { id, name, kind, normalized_name: normalizedName, created_by: 'llm' }
    rows.insert(things, { ...row, origin: 'found', attributes: { ...attributes, kind }, ...times })
  }
  const { charStart, charEnd } = at
  const anchor =
    charStart === undefined || charEnd === undefined
      ? null
      : anchorize(note.content, charStart, charEnd)
  rows.insert(thingLinks, {
    id: pairId(note.id, id),
    item_id: note.id,
    entity_id: id,
    created_by: 'llm',
    ...columnsOf(thingLinks, { ...anchor }),
    found_in: 'note',
    ...times,
  })
  return id
}
