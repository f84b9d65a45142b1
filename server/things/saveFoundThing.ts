import type { EventTimes } from '@fendles/core/events/eventTimes'
import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { normalizeThingName, straightenApostrophes } from '@fendles/core/ids/textFolding'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize, NO_ANCHOR } from '@fendles/core/tasks/blockAnchor'
import { identityKeyOf } from '@fendles/core/things/identityKeys'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { keepPicturesForThing } from '../files/pagePictures'
import type { Thing } from '../operations/thingOf'
import {
  isElsewhere,
  missingWhereabouts,
  type Whereabouts,
  whereaboutsOfPlace,
} from '../places/whereabouts'
import type { AccountRows } from '../storage/accountRows'
import { newDetails, writeDetails } from './thingDetails'

type FoundThing = {
  kind: ThingKind
  name: string
  details?: Record<string, unknown>
  /** "note" if the details come from the note itself, not from a web page. */
  source?: string
  times?: EventTimes | null
  /** Only for places. */
  where?: Whereabouts | null
  /** The thing saved earlier for the same page, recipe or mention. Its name or kind may have changed since. */
  earlierId?: ThingId | null
  /** "source" if the thing was found on the page that the note was made from. */
  foundIn?: 'note' | 'source'
  /** The position of the thing's name in the note. */
  at?: { charStart?: number; charEnd?: number }
}

type Context = { rows: AccountRows; now: string }

type Note = { id: NoteId; content: string; created_at: string }

/**
 * Links a note to a thing that it mentions, and creates the thing if necessary. Returns null if the person has removed
 * the thing from this note or deleted it. A deleted thing only comes back if they save its page in a new note.
 */
export function saveFoundThing(context: Context, note: Note, found: FoundThing): ThingId | null {
  const { rows, now } = context
  const { kind, details = {}, source, foundIn = 'note', at = {} } = found
  const existing = findExistingThing(rows, found)
  const isDeleted = existing && existing.deleted_at !== null
  const isSavedAgain = foundIn === 'source' && note.created_at > (existing?.deleted_at ?? '')
  if (isDeleted && !isSavedAgain) return null
  const thing = isDeleted ? undefined : existing
  const link = thing && rows.find(thingLinks, pairId(note.id, thing.id))
  if (link && link.deleted_at !== null && !wentWithMention(rows, link)) return null
  const id = thing?.id ?? newId()
  if (!thing) insertThing(context, id, { ...found, savedAt: note.created_at })
  else if (thing.kind === kind) {
    writeDetails(context, thing, newDetails(thing, details), source)
    const missing = found.where ? missingWhereabouts(thing, found.where) : {}
    if (Object.keys(missing).length > 0) rows.update(things, id, { ...missing, updated_at: now })
  }
  keepPicturesForThing(rows, id, details)
  if (link?.deleted_at === null) return id

  const { charStart, charEnd } = at
  const anchor =
    charStart === undefined || charEnd === undefined
      ? null
      : anchorize(note.content, charStart, charEnd)
  rows.save(thingLinks, {
    id: pairId(note.id, id),
    item_id: note.id,
    entity_id: id,
    created_by: 'llm',
    ...columnsOf(thingLinks, anchor ?? NO_ANCHOR),
    found_in: foundIn,
    created_at: now,
    updated_at: now,
    deleted_at: null,
  })
  return id
}

/** Whether the link was deleted because the note no longer mentioned the thing, not by the person. */
function wentWithMention(
  rows: AccountRows,
  { item_id, entity_id, deleted_at }: StoredRow<typeof thingLinks>,
): boolean {
  const isSame = Sql`"item_id" = ? AND "entity_id" = ? AND "deleted_at" = ?`
  return rows.where(named_things, isSame, item_id, entity_id, deleted_at).length > 0
}

function findExistingThing(
  rows: AccountRows,
  { kind, name, details, earlierId, where }: FoundThing,
) {
  if (earlierId) return rows.find(things, earlierId)
  const url = kind === 'place' ? details?.url : undefined
  // Finds the place by its page, because it may have been renamed or moved.
  const hasPage = Sql`"kind" = 'place' AND json_extract("attributes", '$.url') = ?`
  const ofPage = url ? rows.where(things, hasPage, String(url)) : []
  if (ofPage.length > 0) return liveOrFirst(ofPage)
  const key = identityKeyOf(kind, name, details)
  const plainName = straightenApostrophes(normalizeThingName(name))
  // The thing may have been found by name in another note, before its page was known.
  const ofKey = rows.where(
    things,
    Sql`"normalized_name" IN (?, ?, ?) AND "kind" = ?`,
    key,
    plainName,
    plainName.replaceAll("'", '’'),
    kind,
  )
  const isNamed = Sql`"kind" = ? AND "name" = ? COLLATE NOCASE`
  const same =
    ofKey.length > 0 || key.includes('://') ? ofKey : rows.where(things, isNamed, kind, name)
  const fitting = where
    ? same.filter((place) => !isElsewhere(whereaboutsOfPlace(place), where))
    : same
  return liveOrFirst(fitting)
}

function liveOrFirst(found: readonly Thing[]): Thing | undefined {
  return found.find(({ deleted_at }) => deleted_at === null) ?? found[0]
}

type NewThing = FoundThing & {
  /** When the note was created. The server may find the thing much later. */
  savedAt: string
}

function insertThing({ rows, now }: Context, id: ThingId, found: NewThing): void {
  const { kind, name, details = {}, source, times, where, savedAt } = found
  rows.insert(things, {
    id,
    name,
    kind,
    normalized_name: identityKeyOf(kind, name, details),
    created_by: 'llm',
    origin: 'found',
    ...(times && columnsOf(things, times)),
    ...(where && columnsOf(things, where)),
    created_at: savedAt,
    updated_at: now,
  })
  const thing = rows.find(things, id)
  if (thing) writeDetails({ rows, now }, thing, details, source)
}
