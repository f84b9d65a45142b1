/*
 * Turns a stored act into changes to notes, fendles and things, recorded under the act's id so
 * that they can be undone. `applyAct` picks a handler by the act's kind, and long acts run as
 * generators whose steps the caller may put in separate transactions. Library rows can therefore
 * change between two yields, which is why handlers read them again instead of trusting earlier
 * results. The shared `Context` carries who acts, whether shared fendles are protected, and what
 * was seen when the act was proposed. Refusals come back as stay reasons, and a result with `done`
 * at 0 makes `applyActs` discard what earlier steps of the act had changed.
 */
import { nameAfterMove } from '@fendles/core/fendles/nameAfterMove'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { inboxIdOf } from '../../operations/fendleDeletion'
import { createFendle } from '../../operations/fendleOperations'
import { type Fendle, liveFendle, resolveTwinId } from '../../operations/fendleTwins'
import { ownSharedFendles } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { changeFields, changeFilings, recordNewFendle, removeFendle } from './changes'
import { type Filed, type Filings, filingsOf } from './filings'
import { type ChooseFendles, findTargetFendles, targetsOfAct } from './findTargetFendles'
import { mayActAlone } from './mayActAlone'
import { archiveNote, makeNote } from './noteActs'
import { type FendleAct, obstacleTo } from './obstacleTo'
import {
  type ActOf,
  type NewFendle,
  readAct,
  readSeen,
  type Seen,
  type StoredAct,
} from './proposedAct'
import type { ActContext } from './recordActChange'
import type { StayReason } from './stayWording'
import { makeTaskOfNote, setTaskDay, setThingState } from './thingActs'

/** The Librarian may only change what the person hasn't decided themselves. */
export type Doer = 'person' | 'librarian'

/**
 * Both fields can be filled at once: with three notes of which one is deleted, `done` is 2 and
 * `stays` holds one reason, which the caller can report as partly applied.
 */
export type Done = {
  /** 0 if nothing could be applied or undone. */
  done: number
  stays: StayReason[]
}

type Permission = {
  by: Doer
  /** Set for a new shape of the library, which must not change what other people see. */
  protectsShared: boolean
}

type Context = ActContext & Permission & { seen: Seen }

/**
 * Applies an act. Yields after each note, thing or fendle, so that the server can answer requests.
 * Usually leaves alone what has changed since the act was proposed.
 */
export function* applyAct(
  change: Omit<ActContext, 'actId'> & Permission,
  stored: StoredAct,
): Generator<undefined, Done> {
  const act = readAct(stored)
  // `seen` and `now` stay fixed for the whole act, even across yields, while `rows` is queried
  // anew in each handler.
  const context: Context = { ...change, actId: stored.id, seen: readSeen(stored) }
  const { rows, by } = context
  switch (act.opType) {
    case 'move_item':
    case 'set_item_categories':
      return singleResult(refileNote(context, act.payload.itemId, targetsOfAct(rows, act)))
    case 'create_category': {
      // An existing live fendle also counts as success here, so applying the act over it does not
      // fail.
      const made = makeFendle(context, act.payload)
      return singleResult(isFendle(made) ? null : made)
    }
    case 'file_cluster':
      return yield* fileCluster(context, act)
    case 'unfile_items':
      return yield* refileNotes(context, act.payload.itemIds, targetsOfAct(rows, act))
    case 'merge_categories':
      return yield* mergeFendles(context, act)
    case 'create_item':
    case 'archive_item':
    case 'set_task_day':
    case 'set_entity_state':
      // These kinds are refused to the Librarian before any row is read, whatever `mayActAlone`
      // would say.
      return singleResult(by === 'librarian' ? 'yours' : changeAsAsked(context, act))
    case 'rebuild_library':
      return singleResult({ refused: 'First, a new shape is planned for you to review.' })
    default:
      return singleResult(changeFendleIfUnchanged(context, act))
  }
}

function singleResult(reason: StayReason | null): Done {
  return reason === null ? { done: 1, stays: [] } : { done: 0, stays: [reason] }
}

/**
 * Puts one note on the fendles the act wants, or returns why it stays. The checks come before the
 * one write, so a refused note is left untouched.
 */
function refileNote(
  context: Context,
  noteId: NoteId,
  chooseFendles: ChooseFendles,
): StayReason | null {
  const { rows, by, seen, protectsShared } = context
  // A note that can't be found gives `undefined` here, which is also not null, so it is reported
  // as deleted too.
  if (rows.find(notes, noteId)?.deleted_at !== null) return 'deleted'
  const filed = { kind: 'note', id: noteId } as const
  const current = filingsOf(rows, filed)
  const isThere = (id: FendleId) => liveFendle(rows, id) !== null
  // Gives either the list of wanted ids or a stay reason, which the array check below tells apart.
  const wantedIds = findTargetFendles(rows, chooseFendles, {
    current,
    whenProposed: seen.notes?.[noteId],
    isThere,
  })
  if (!Array.isArray(wantedIds)) return wantedIds
  // Checks the fendles the note is on now as well as the wanted ones, because taking a note off a
  // shared fendle changes what others see just as adding it does.
  const fendleIds = [...current.map(([id]) => id), ...wantedIds]
  if (protectsShared && fendleIds.some((id) => ownSharedFendles(rows).has(id))) return 'shared'
  const move = { itemId: noteId, categoryIds: wantedIds }
  if (by === 'librarian' && !mayActAlone(rows, { opType: 'move_item', payload: move }))
    return 'yours'
  changeFilings(context, filed, filingsFor(context, wantedIds, current))
  return null
}

/** For fendles that the note is already on, keeps who put it there. */
function filingsFor({ by }: Context, wantedIds: FendleId[], current: Filings): Filings {
  // With current filings A by 'user' and B by 'llm', and wanted ids A and C, the Librarian's move
  // gives A by 'user' and C by 'llm'. B is dropped.
  const filedBy = new Map(current)
  return wantedIds.map((id) => [id, filedBy.get(id) ?? (by === 'person' ? 'user' : 'llm')])
}

/**
 * One refused note doesn't stop the rest. An empty list gives `done` 0 without reasons, which the
 * caller reports as a failure.
 */
function* refileNotes(
  context: Context,
  noteIds: NoteId[],
  chooseFendles: ChooseFendles,
): Generator<undefined, Done> {
  const result: Done = { done: 0, stays: [] }
  for (const noteId of noteIds) {
    const reason = refileNote(context, noteId, chooseFendles)
    if (reason === null) result.done++
    else result.stays.push(reason)
    yield
  }
  return result
}

/** Creates the fendle, or returns the existing one. */
function makeFendle(context: Context, fendle: NewFendle): Fendle | StayReason {
  const { rows, by, protectsShared } = context
  const { fendleKey: id, name, description } = fendle
  const existing = rows.find(fendles, resolveTwinId(rows, id))
  // A deleted fendle with this id is not brought back or made a second time.
  if (existing) return existing.deleted_at === null ? existing : 'fendleGone'
  const parentId = fendle.parentFendleKey ?? fendle.parentId ?? null
  if (parentId !== null && !liveFendle(rows, parentId)) return 'fendleGone'
  if (protectsShared && parentId && ownSharedFendles(rows).has(parentId)) return 'fendleShared'
  if (by === 'librarian' && !mayActAlone(rows, { opType: 'create_category', payload: fendle })) {
    return 'fendleYours'
  }
  const { canonicalId } = createFendle(context, id, { name, description, parentId })
  const made = liveFendle(rows, id)
  if (!made) return 'fendleGone'
  // Without this record, undoing the act would not remove the new fendle. One that already existed
  // returns earlier and is not recorded, so undo leaves it alone.
  if (!canonicalId) recordNewFendle(context, made)
  return made
}

/**
 * A stay reason can be a string or an object with `refused`, so checking for an object alone would
 * not be enough.
 */
function isFendle(made: Fendle | StayReason): made is Fendle {
  return typeof made === 'object' && 'id' in made
}

/**
 * Only filed notes count towards `done`. If all of them stay, the result is 0 although a fendle
 * may have been made, and the caller then discards that fendle's record of change.
 */
function* fileCluster(
  context: Context,
  cluster: ActOf<'file_cluster'>,
): Generator<undefined, Done> {
  const { rows } = context
  const { payload } = cluster
  const target =
    'existingCategoryId' in payload
      ? (liveFendle(rows, payload.existingCategoryId) ?? 'fendleGone')
      : makeFendle(context, payload)
  if (!isFendle(target)) return singleResult(target)
  yield
  return yield* refileNotes(context, payload.itemIds, targetsOfAct(rows, cluster))
}

/** Acts that the Librarian applies only when the person asks for them. */
type AskedAct = ActOf<'create_item' | 'archive_item' | 'set_task_day' | 'set_entity_state'>

function changeAsAsked(context: Context, { opType, payload }: AskedAct): StayReason | null {
  switch (opType) {
    case 'create_item':
      // The empty content is a default that the payload's own content replaces.
      return makeNote(context, { content: '', ...payload })
    case 'archive_item':
      return archiveNote(context, payload.itemId)
    case 'set_entity_state':
      return setThingState(context, thingIn(context, payload.entityId), payload)
    case 'set_task_day': {
      const { entityId: id, itemId: noteId, day: dueOn, time: dueTime, timeZone: dueZone } = payload
      const day = { dueOn, dueTime, dueZone }
      // With a note id, the thing is made from that note. Otherwise an existing thing gets the
      // day, along with the state seen when the act was proposed.
      if (noteId) return makeTaskOfNote(context, { id, noteId, day })
      return setTaskDay(context, thingIn(context, id), day)
    }
  }
}

function thingIn({ seen }: Context, id: ThingId) {
  return { id, seen: seen.things?.[id] }
}

function changeFendleIfUnchanged(
  context: Context,
  act: Exclude<FendleAct, { opType: 'merge_categories' }>,
): StayReason | null {
  const { rows, by, protectsShared, seen } = context
  const { opType, payload } = act
  const obstacle = obstacleTo(rows, act, seen)
  // Comes before the check for a live fendle, so an act whose outcome already holds counts as done
  // and records no change.
  if (obstacle === 'asWanted') return null
  const fendle = liveFendle(rows, payload.categoryId)
  if (!fendle) return 'fendleGone'
  if (obstacle) return obstacle
  if (by === 'librarian' && !mayActAlone(rows, act)) return 'fendleYours'
  if (opType === 'delete_category') {
    if (protectsShared && ownSharedFendles(rows).has(fendle.id)) return 'fendleShared'
    removeEmpty(context, fendle)
  } else if (opType === 'reparent_category') {
    const { parentId } = payload
    // A null parent is passed on as null, while an id is first resolved to its twin.
    changeFields(context, fendle, { parentId: parentId && resolveTwinId(rows, parentId) })
  } else {
    changeFields(context, fendle, { description: payload.description })
  }
  return null
}

/**
 * Refiles the notes before removing the fendle. A note on this fendle and X keeps X, and one on
 * this fendle alone goes to the Inbox, or ends up without filings if there is no Inbox.
 */
function removeEmpty(context: Context, fendle: Fendle): void {
  const { rows } = context
  // An empty fendle can still contain deleted notes. They may be restored, so those that are on no other fendle move to
  // the Inbox.
  const inboxId = inboxIdOf(rows)
  for (const id of notesOn(rows, fendle.id)) {
    const others = filingsOf(rows, { kind: 'note', id }).filter(([on]) => on !== fendle.id)
    const filings: Filings = others.length > 0 || !inboxId ? others : [[inboxId, 'user']]
    changeFilings(context, { kind: 'note', id }, filings)
  }
  removeFendle(context, fendle)
}

/**
 * Moves children, things and notes to the target one per step, then removes the source. The result
 * counts as one change however much was moved.
 */
function* mergeFendles(
  context: Context,
  act: ActOf<'merge_categories'>,
): Generator<undefined, Done> {
  const { rows, by, seen } = context
  const source = liveFendle(rows, act.payload.sourceCategoryId)
  const target = liveFendle(rows, act.payload.targetCategoryId)
  const obstacle = obstacleTo(rows, act, seen)
  if (obstacle === 'asWanted' || !source || !target) return singleResult('fendleGone')
  if (obstacle) return singleResult(obstacle)
  if (by === 'librarian') return singleResult('fendleYours')
  // With the source filed by 'llm' and X by 'user', the result is X by 'user' and the target by
  // 'llm'. If the target is already there, its own entry is kept and not doubled.
  const replaceSource = (filings: Filings): Filings => {
    const others = filings.filter(([id]) => id !== source.id)
    const filedBy = filings.find(([id]) => id === source.id)?.[1] ?? 'user'
    return others.some(([id]) => id === target.id) ? others : [...others, [target.id, filedBy]]
  }
  const moveChild = (id: FendleId) => {
    const child = liveFendle(rows, id)
    // The list of children was read before earlier yields, so a child may have been deleted or
    // moved elsewhere since.
    if (child?.parent_id !== source.id) return
    // Read again for each child, so that names of children moved just before are taken into
    // account.
    const siblingNames = childrenOf(rows, target.id).map(({ name }) => name)
    const move = { name: child.name, from: source.name, parentId: target.id, siblingNames }
    changeFields(context, child, { name: nameAfterMove(move), parentId: target.id })
  }
  const moveFiled = (filed: Filed) => {
    const filings = filingsOf(rows, filed)
    if (filings.some(([id]) => id === source.id))
      changeFilings(context, filed, replaceSource(filings))
  }
  // Repeats until the source is empty, because people may add notes to it between the steps.
  while (true) {
    const childIds = childrenOf(rows, source.id).map(({ id }) => id)
    const moves = [
      ...childIds.map((id) => () => moveChild(id)),
      ...thingsOn(rows, source.id).map((id) => () => moveFiled({ kind: 'thing', id })),
      ...notesOn(rows, source.id).map((id) => () => moveFiled({ kind: 'note', id })),
    ]
    if (moves.length === 0) break
    for (const move of moves) {
      // The target can be deleted between two steps. Stopping with `done` at 0 lets the caller
      // discard the moves already made.
      if (!liveFendle(rows, target.id)) return singleResult('fendleGone')
      move()
      yield
    }
  }
  // No yield lies between finding the source empty and removing it, so nothing can be added to it
  // in between.
  if (liveFendle(rows, source.id)) removeFendle(context, source)
  return singleResult(null)
}

function childrenOf(rows: AccountRows, id: FendleId): Fendle[] {
  return rows.where(fendles, Sql`"parent_id" = ? AND "deleted_at" IS NULL`, id)
}

const ON_FENDLE_SQL = Sql`"category_id" = ? AND "deleted_at" IS NULL`

/** Includes deleted notes, because `ON_FENDLE_SQL` only checks their filings. */
function notesOn(rows: AccountRows, id: FendleId): NoteId[] {
  return rows.where(noteFilings, ON_FENDLE_SQL, id).map(({ item_id }) => item_id)
}

function thingsOn(rows: AccountRows, id: FendleId): ThingId[] {
  return rows.where(thingFilings, ON_FENDLE_SQL, id).map(({ entity_id }) => entity_id)
}
