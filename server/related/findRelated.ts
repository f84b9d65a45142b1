import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { note_pairs } from '@fendles/core/schema/noteTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { groupBy } from '@fendles/core/values/groupBy'
import type { relatedReasonTypeSchema } from '@fendles/core/wire/notePairs'
import type { z } from 'zod'
import { inboxIdOf } from '../operations/fendleDeletion'
import { type AccountRows, accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import type { SharedTerm, TermIndex } from './termIndex'

const MAX_RELATED = 10
/** Notes with the same text, address, author or thing are related only if at most this many notes have it. */
const MAX_SHARING = { text: 10, address: 5, author: 20, thing: 12 }
/** A word used by more notes than this isn't treated as a subject. */
const MAX_NOTES_ON_SUBJECT = 12
/** In a small library, a subject may be used by at most this share of the notes. */
const MAX_SUBJECT_SHARE = 1 / 12
/** A word used by this many notes can be a subject even in the smallest library. */
const MIN_NOTES_ON_SUBJECT = 3

type ReasonType = z.infer<typeof relatedReasonTypeSchema>

type Reason = { id: NoteId; reasonType: ReasonType; label: string }

export type RelatedNote = Reason & { createdAt: string }

/** Finds related notes, but only those whose connection is obvious to the person. */
export function createRelatedFinder(db: Database, terms: TermIndex) {
  // With this limit, a subject never has more than `MAX_NOTES_ON_SUBJECT` notes, however large the library is.
  const countNotes = db.prepare(Sql`SELECT count(*) AS found FROM (SELECT 1 FROM items
    WHERE account = ? AND deleted_at IS NULL LIMIT ${MAX_NOTES_ON_SUBJECT / MAX_SUBJECT_SHARE})`)
  const shownNote = db.prepare(Sql`SELECT created_at FROM items
    WHERE account = ? AND id = ? AND deleted_at IS NULL AND parent_item_id IS NULL`)
  // Without these hints, SQLite would read all links of the account.
  const thingsOf = db.prepare(Sql`SELECT things.id, things.name
    FROM item_entities AS links INDEXED BY item_entities_item_idx
    CROSS JOIN entities AS things ON things.account = links.account AND things.id = links.entity_id
    WHERE links.account = ? AND links.item_id = ? AND links.deleted_at IS NULL
      AND things.deleted_at IS NULL AND things.kind <> 'task'`)
  const notesWithThing = db.prepare(Sql`SELECT item_id AS id FROM item_entities
    WHERE account = ? AND entity_id = ? AND deleted_at IS NULL LIMIT ${MAX_SHARING.thing + 1}`)
  const fendlesWith = db.prepare(Sql`SELECT category_id AS id FROM item_categories
    WHERE account = ? AND item_id = ? AND deleted_at IS NULL`)

  function withSameThing(account: AccountId, noteId: NoteId): Reason[] {
    const things = thingsOf.all(account, noteId) as { id: string; name: string }[]
    return things.flatMap((thing) => {
      const holders = notesWithThing.all(account, thing.id)
      if (holders.length > MAX_SHARING.thing) return []
      return holders
        .filter(({ id }) => id !== noteId)
        .map(({ id }) => because('shared_thing', idFrom(String(id)), thing.name))
    })
  }

  /** Notes without a common fendle must share two subjects: a single name, such as “Anna”, can mean two people. */
  function onSameSubject(rows: AccountRows, noteId: NoteId, shared: SharedTerm[]): Reason[] {
    const { account } = rows
    const inboxId = inboxIdOf(rows)
    const fendlesOf = (id: string) => fendlesWith.all(account, id).map((fendle) => fendle.id)
    const noteFendles = fendlesOf(noteId).filter((id) => id !== inboxId)
    const isOnSameFendle = (id: string) => fendlesOf(id).some((one) => noteFendles.includes(one))
    return [...groupBy(shared, ({ otherId }) => otherId)]
      .filter(([id, subjects]) => subjects.length > 1 || isOnSameFendle(id))
      .sort(([idA, a], [idB, b]) => b.length - a.length || compareTexts(idB, idA))
      .map(([id, subjects]) => because('same_topic', id, subjects.map(nameOf).find(Boolean)))
  }

  return (account: AccountId, noteId: NoteId): RelatedNote[] => {
    if (!shownNote.get(account, noteId)) return []
    const rows = accountRows(db, account)
    const pairs = pairsOf(rows, noteId)
    const noteCount = Number(countNotes.get(account)?.found)
    const subject = Math.max(MIN_NOTES_ON_SUBJECT, Math.floor(noteCount * MAX_SUBJECT_SHARE))
    const shared = groupBy(
      terms.shared(account, noteId, { ...MAX_SHARING, subject }),
      ({ kind }) => kind,
    )
    const alike = [
      ...(shared.get('text') ?? []).map(({ otherId }) => because('duplicate', otherId)),
      ...(shared.get('address') ?? []).map(({ otherId }) => because('duplicate', otherId)),
      ...withSameThing(account, noteId),
      ...(shared.get('author') ?? []).map((one) => because('same_author', one.otherId, one.label)),
      ...onSameSubject(rows, noteId, shared.get('subject') ?? []),
    ]
    // Devices know which notes are linked. They need the other reason once the person unlinks them.
    const linked = pairs.linked.map(
      (id) => alike.find((one) => one.id === id) ?? because('linked', id),
    )
    const related = new Map<string, RelatedNote>()
    for (const one of [...linked, ...alike]) {
      if (related.size === MAX_RELATED) break
      if (related.has(one.id) || pairs.apart.includes(one.id)) continue
      const note = shownNote.get(account, one.id)
      if (note) related.set(one.id, { ...one, createdAt: String(note.created_at) })
    }
    return [...related.values()]
  }
}

function because(reasonType: ReasonType, id: NoteId, label = ''): Reason {
  return { id, reasonType, label }
}

function pairsOf(rows: AccountRows, noteId: NoteId) {
  const id = noteId.toLowerCase()
  const pairs = ['item_a', 'item_b'].flatMap((side) =>
    rows.where(note_pairs, Sql`${quoteIdent(side)} = ? AND "deleted_at" IS NULL`, id),
  )
  const others = (wanted: string) =>
    pairs
      .filter(({ kind }) => kind === wanted)
      .map(({ item_a, item_b }) => (item_a === id ? item_b : item_a))
  return { linked: others('linked'), apart: others('not_related') }
}

/**
 * Only capitalized words are shown as a reason, because most of them are names: "Also about Lisbon" is helpful, "Also
 * about needs" isn't.
 */
function nameOf({ label, otherLabel }: SharedTerm): string | undefined {
  return [label, otherLabel].every((word) => /^\p{Lu}/u.test(word)) ? label : undefined
}
