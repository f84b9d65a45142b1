import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { foldName, wordFinder } from '@fendles/core/ids/textFolding'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { namedThingMatchSchema } from '@fendles/core/wire/namedThings'
import type { AccountRows } from '../storage/accountRows'
import { saveFoundThing } from '../things/saveFoundThing'
import type { ReadThing } from './askForThings'
import { isMentioned } from './isMentioned'
import { type Mention, mentionKey } from './mention'

type Context = { rows: AccountRows; now: string }
type Note = { id: NoteId; title: string | null; content: string; created_at: string }
type NamedRow = StoredRow<typeof named_things>

/**
 * How many pages are read when many links are added to a note at once. Reading a page can save a thing in the library,
 * and nobody wants that for each link of a long list.
 */
const MAX_PAGES_READ = 20

/**
 * Updates the mentions of a note to match its text. The person's decisions about a mention are kept, even while its
 * text is gone.
 */
export function writeMentions(
  context: Context,
  note: Note,
  { mentions, readsPages }: { mentions: Mention[]; readsPages: boolean },
): void {
  const { rows, now } = context
  const rowByKey = new Map(rowsOf(rows, note.id).map((row) => [keyOf(row), row]))
  const currentByKey = new Map(
    mentions.toReversed().map((mention) => [mentionKey(mention), mention]),
  )
  const distinctMentions = mentions.filter(
    (mention) => currentByKey.get(mentionKey(mention)) === mention,
  )
  let readsLeft = MAX_PAGES_READ
  for (const [ordinal, mention] of distinctMentions.entries()) {
    const { saidAs, kind, at, match } = mention
    const row = rowByKey.get(mentionKey(mention))
    if (row) {
      const fields = { said_as: saidAs, at: JSON.stringify(at), ordinal }
      const isSame = Object.entries(fields).every(
        ([name, value]) => row[name as keyof NamedRow] === value,
      )
      if (isSame && row.deleted_at === null) continue
      rows.update(named_things, row.id, { ...fields, deleted_at: null, updated_at: now })
      if (row.deleted_at !== null) updateLink(context, row)
      continue
    }
    const isRead = readsPages && kind === 'website' && readsLeft-- > 0
    rows.insert(named_things, {
      id: newId(),
      item_id: note.id,
      said_as: saidAs,
      kind,
      ordinal,
      at,
      status: isRead ? 'looking' : 'found',
      match,
      decided_by: isRead ? null : 'finder',
      created_at: now,
      updated_at: now,
    })
  }
  const isInNote = wordFinder(`${note.title ?? ''}\n${note.content}`)
  for (const [key, row] of rowByKey) {
    if (currentByKey.has(key)) continue
    const isThere = isFromModel(row) && isInNote(row.said_as ?? '')
    if (isThere === (row.deleted_at === null)) continue
    rows.update(named_things, row.id, { deleted_at: isThere ? null : now, updated_at: now })
    updateLink(context, row)
  }
}

/** Saves what a model has found in a note, except what is already there or was removed by the person. */
export function writeReadThings(context: Context, note: Note, found: readonly ReadThing[]): void {
  const { rows, now } = context
  const knownRows = rowsOf(rows, note.id)
  const names = new Set(knownRows.map(({ said_as }) => foldName(said_as ?? '')))
  for (const { words, mentionKind, thingKind, details, where, at } of found) {
    if (names.has(foldName(words))) continue
    names.add(foldName(words))
    const thing = { name: words, details, source: 'note', where, at }
    const earlierId = thingKind && findEarlierThing(rows, note.id, { words, kind: thingKind })
    const thingId =
      thingKind && saveFoundThing(context, note, { ...thing, earlierId, kind: thingKind })
    if (mentionKind === null || (thingKind && !thingId)) continue
    rows.insert(named_things, {
      id: newId(),
      item_id: note.id,
      said_as: words,
      kind: mentionKind,
      ordinal: knownRows.length + names.size,
      at,
      status: 'none',
      match: { noneReason: 'nothing_credible', checkedAt: now },
      entity_id: thingId,
      decided_by: 'finder',
      created_at: now,
      updated_at: now,
    })
  }
}

/** The thing that these words in the note were linked to before. The person may have renamed it since. */
function findEarlierThing(
  rows: AccountRows,
  noteId: NoteId,
  { words, kind }: { words: string; kind: ThingKind },
): ThingId | undefined {
  const links = rows.where(thingLinks, Sql`"item_id" = ? AND "anchor_text" = ?`, noteId, words)
  return links.find(({ entity_id }) => rows.find(things, entity_id)?.kind === kind)?.entity_id
}

/**
 * Removes a note's link to a thing that the note no longer mentions, or restores the link if the
 * note mentions the thing again. Links that the person added, and links to things found in the
 * note's source (such as a web page), stay as they are.
 */
function updateLink({ rows, now }: Context, { item_id, entity_id }: NamedRow): void {
  const link = entity_id && rows.find(thingLinks, pairId(item_id, entity_id))
  if (!link || link.created_by === 'user' || link.found_in === 'source') return
  const isLinked = isMentioned(rows, link)
  if (isLinked === (link.deleted_at === null)) return
  rows.update(thingLinks, link.id, { deleted_at: isLinked ? null : now, updated_at: now })
}

function rowsOf(rows: AccountRows, noteId: NoteId): NamedRow[] {
  // Rows of the kind `recipe` aren't mentions. They show that the note's recipe is being read or
  // couldn't be read.
  return rows.where(named_things, Sql`"item_id" = ? AND "kind" IS NOT 'recipe'`, noteId)
}

function keyOf({ said_as, match }: NamedRow): string {
  return mentionKey({ saidAs: said_as ?? '', match: matchOf(match) })
}

/** Whether a model found the mention. Others have a `url` (links) or a `site` (Wi-Fi networks). */
function isFromModel({ match }: NamedRow): boolean {
  const { url, site } = matchOf(match)
  return !url && !site
}

function matchOf(stored: string | null) {
  return namedThingMatchSchema.catch({}).parse(JSON.parse(stored ?? '{}'))
}
