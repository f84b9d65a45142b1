import { createHash } from 'node:crypto'
import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import {
  RESTORE_REVIEW_CHANGED_CODE,
  type RestoreCandidate,
  type RestoreChoices,
  type RestoreReview,
} from '@fendles/core/wire/restoreReview'
import { wentWithNote } from '../../operations/noteDeletion'
import { type ChangeContext, Refusal } from '../../operations/outcome'
import { restoreThing } from '../../operations/thingDeletion'
import type { AccountRows } from '../../storage/accountRows'
import { note_documents, restore_reviews } from '../../storage/serverTables'

/** A link from a note to a thing. It was deleted together with the note, or later. */
export type DeletedLink = { id: string; noteDeletedAt: string }

type Found = {
  link: StoredRow<typeof thingLinks>
  thing: StoredRow<typeof things>
  candidate: RestoreCandidate
}

export function deletedLinksOf(rows: AccountRows, reviewId: string | null): DeletedLink[] {
  const review = reviewId === null ? undefined : rows.find(restore_reviews, reviewId)
  return review ? JSON.parse(review.links) : []
}

/** After a note is restored, the person reviews which of its tasks and things to restore too. */
export function readRestoreReview(rows: AccountRows, noteId: NoteId): RestoreReview | null {
  const reviewId = rows.find(notes, noteId)?.restore_review_id
  if (!reviewId) return null
  return { reviewId, candidates: findCandidates(rows, reviewId).map((found) => found.candidate) }
}

/**
 * How many deleted tasks the person can still restore with this note. Counts a checklist as one task, as the question
 * before deleting a note does.
 */
export function countOfferedTasks(rows: AccountRows, noteId: NoteId): number {
  const reviewId = rows.find(notes, noteId)?.restore_review_id
  if (!reviewId) return 0
  const offered = findCandidates(rows, reviewId).flatMap(({ thing, candidate }) =>
    thing.kind === 'task' && thing.deleted_at !== null && !candidate.newerDeletion ? thing : [],
  )
  const ids = new Set(offered.map(({ id }) => id))
  return offered.filter((task) => !task.parent_entity_id || !ids.has(task.parent_entity_id)).length
}

/** Restores everything that the person could choose. */
export function restoreAllOffered(context: ChangeContext, noteId: NoteId): void {
  const review = readRestoreReview(context.rows, noteId)
  if (!review) return
  const { reviewId, candidates } = review
  const choices = candidates.map(({ id, version }) => ({ id, version, restore: true }))
  applyRestoreChoices(context, noteId, { reviewId, choices })
}

export function applyRestoreChoices(
  context: ChangeContext,
  noteId: NoteId,
  { reviewId, choices }: RestoreChoices,
): string[] {
  const { rows, now } = context
  if (rows.find(notes, noteId)?.restore_review_id !== reviewId) throw reviewChanged()
  const found = findCandidates(rows, reviewId)
  const chosen = choices.flatMap((choice) => {
    const one = found.find(({ candidate }) => candidate.id === choice.id)
    if (one?.candidate.version !== choice.version) throw reviewChanged()
    return choice.restore && !one.candidate.newerDeletion ? [one] : []
  })

  for (const { link, thing } of chosen) {
    restoreThing(context, thing.id)
    rows.update(thingLinks, link.id, { deleted_at: null, updated_at: now })
    rows.update(note_documents, link.item_id, { tasks_behind_since: now })
  }
  for (const { thing } of chosen) {
    // A checklist item that is restored without its list becomes a separate task. Otherwise it wouldn't be shown
    // anywhere.
    const isAlone = thing.parent_entity_id && !isLive(rows, thing.parent_entity_id)
    if (isAlone) rows.update(things, thing.id, { parent_entity_id: null })
  }
  rows.update(notes, noteId, { restore_review_id: null, updated_at: now })
  return chosen.map(({ thing }) => thing.id)
}

function reviewChanged(): Refusal {
  const message = 'These tasks and links have changed since. Look at your choices again.'
  return new Refusal(RESTORE_REVIEW_CHANGED_CODE, message)
}

/** Lists each thing once, even if several parts of the note link to it. */
function findCandidates(rows: AccountRows, reviewId: string): Found[] {
  const found = new Map<string, Found>()
  for (const { id, noteDeletedAt } of deletedLinksOf(rows, reviewId)) {
    const link = rows.find(thingLinks, id)
    const thing = link && rows.find(things, link.entity_id)
    // The link and the thing may have been restored in the meantime.
    if (!thing || (link.deleted_at === null && thing.deleted_at === null)) continue
    if (found.has(thing.id)) continue
    found.set(thing.id, {
      link,
      thing,
      candidate: candidateOf(rows, { link, thing, noteDeletedAt }),
    })
  }
  return [...found.values()]
}

function candidateOf(
  rows: AccountRows,
  { link, thing, noteDeletedAt }: Pick<Found, 'link' | 'thing'> & { noteDeletedAt: string },
): RestoreCandidate {
  const parentId = thing.parent_entity_id
  const candidate = {
    id: thing.id,
    name: thing.name,
    kind: thing.kind,
    state: thing.state,
    stateAt: thing.state_at,
    dueOn: thing.due_on,
    dueTime: thing.due_time,
    dueZone: thing.due_zone,
    parentId,
    parentName: parentId ? (rows.find(things, parentId)?.name ?? null) : null,
    recurrence: thing.recurrence,
    remind: thing.remind,
    attributes: JSON.parse(thing.attributes),
    anchorText: link.anchor_text,
    entityDeleted: thing.deleted_at,
    linkDeleted: link.deleted_at,
    newerDeletion: isDeletedLater(rows, thing, noteDeletedAt),
  }
  const version = createHash('sha256').update(JSON.stringify(candidate)).digest('hex')
  return { ...candidate, version }
}

/** Whether the person deleted the thing itself after its note. It isn't restored with the note. */
export function isDeletedLater(
  rows: AccountRows,
  { id, deleted_at }: Found['thing'],
  noteDeletedAt: string,
): boolean {
  return deleted_at !== null && deleted_at > noteDeletedAt && !wentWithNote(rows, id)
}

function isLive(rows: AccountRows, thingId: ThingId): boolean {
  return rows.find(things, thingId)?.deleted_at === null
}
