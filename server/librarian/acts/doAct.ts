import { nameAfterMove } from '@fendles/core/fendles/nameAfterMove'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { inboxIdOf } from '../../operations/fendleDeletion'
import { createFendle, isInside } from '../../operations/fendleOperations'
import { type Fendle, keptFendleId, liveFendle } from '../../operations/fendleTwins'
import { holdsNotesOfOthers } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import {
  changeFields,
  changeFilings,
  type FendleFields,
  holdsSomething,
  keepMade,
  removeFendle,
  someFields,
} from './changes'
import { fendlesWanted, type Wanted } from './fendlesWanted'
import { type Filed, type Filings, filingsOf, isInbox } from './filings'
import { isMovedFreely, isSharedFendle } from './freeActs'
import type { ActContext } from './keptChanges'
import { archiveNote, makeNote } from './noteChanges'
import { type ActKind, readAct, readSeen, type Seen, type StoredAct } from './proposedAct'
import type { StayReason } from './stayWording'
import { makeTaskOfNote, setTaskDay, setThingState } from './thingChanges'

/** Who lets an act happen: without the person, only what they have no say in yet is changed. */
export type Doer = 'person' | 'librarian'

export type Done = {
  /** How much is as the act wants it. At 0 nothing came of it. */
  done: number
  stays: StayReason[]
}

type Permission = {
  by: Doer
  /** Fendles that others see stay as they are, with all in them. */
  leavesShared: boolean
}

type Context = ActContext & Permission & { seen: Seen }

type Act<Kind extends ActKind> = Extract<ReturnType<typeof readAct>, { opType: Kind }>
type Payload<Kind extends ActKind> = Act<Kind>['payload']

/**
 * Does an act, one note or fendle with each step, so that others get their turn in between. The
 * person's own changes win: what is no longer as the act saw it stays as it is.
 */
export function* doAct(
  change: Omit<ActContext, 'actId'> & Permission,
  stored: StoredAct,
): Generator<undefined, Done> {
  const act = readAct(stored)
  const context: Context = { ...change, actId: stored.id, seen: readSeen(stored) }
  const { by } = context
  switch (act.opType) {
    case 'move_item':
    case 'set_item_categories': {
      const { itemId, categoryIds } = act.payload
      return oneOf(moveNote(context, itemId, () => categoryIds))
    }
    case 'create_category': {
      const made = makeFendle(context, act.payload)
      return oneOf(isFendle(made) ? null : made)
    }
    case 'file_cluster':
      return yield* fileCluster(context, act.payload)
    case 'unfile_items': {
      const { rows } = context
      return yield* moveNotes(context, act.payload.itemIds, (current) =>
        current.filter((id) => isInbox(rows, id)),
      )
    }
    case 'merge_categories':
      return yield* mergeFendles(context, act.payload)
    case 'create_item':
    case 'archive_item':
    case 'set_task_day':
    case 'set_entity_state':
      return oneOf(by === 'librarian' ? 'yours' : changeAsAsked(context, act))
    case 'rebuild_library':
      return oneOf({ refused: 'A new shape is planned first, for you to look over.' })
    default:
      return oneOf(changeFendleAsSeen(context, act))
  }
}

function oneOf(reason: StayReason | null): Done {
  return reason === null ? { done: 1, stays: [] } : { done: 0, stays: [reason] }
}

function moveNote(context: Context, noteId: NoteId, wanted: Wanted): StayReason | null {
  const { rows, by, seen, leavesShared } = context
  if (rows.find(notes, noteId)?.deleted_at !== null) return 'deleted'
  const filed = { kind: 'note', id: noteId } as const
  const current = filingsOf(rows, filed)
  const isThere = (id: FendleId) => liveFendle(rows, id) !== null
  const wantedIds = fendlesWanted(rows, wanted, { current, seen: seen.notes?.[noteId], isThere })
  if (!Array.isArray(wantedIds)) return wantedIds
  const fendleIds = [...current.map(([id]) => id), ...wantedIds]
  if (leavesShared && fendleIds.some((id) => isSharedFendle(rows, id))) return 'shared'
  if (by === 'librarian' && !isMovedFreely(rows, noteId, wantedIds)) return 'yours'
  changeFilings(context, filed, filingsFor(context, wantedIds, current))
  return null
}

/** Where it was already, it stays by the same hand. */
function filingsFor({ by }: Context, wantedIds: FendleId[], current: Filings): Filings {
  const known = new Map(current)
  return wantedIds.map((id) => [id, known.get(id) ?? (by === 'person' ? 'user' : 'llm')])
}

function* moveNotes(
  context: Context,
  noteIds: NoteId[],
  wanted: Wanted,
): Generator<undefined, Done> {
  const result: Done = { done: 0, stays: [] }
  for (const noteId of noteIds) {
    const reason = moveNote(context, noteId, wanted)
    if (reason === null) result.done++
    else result.stays.push(reason)
    yield
  }
  return result
}

/** Gives the fendle of that name which is there already, if there is one. */
function makeFendle(context: Context, fendle: Payload<'create_category'>): Fendle | StayReason {
  const { rows, by, leavesShared } = context
  const { fendleKey: id, name, description } = fendle
  const known = rows.find(fendles, keptFendleId(rows, id))
  if (known) return known.deleted_at === null ? known : 'fendleGone'
  const parentId = fendle.parentFendleKey ?? fendle.parentId ?? null
  if (parentId !== null && !liveFendle(rows, parentId)) return 'fendleGone'
  if (parentId && isSharedFendle(rows, parentId)) {
    if (leavesShared) return 'fendleShared'
    if (by === 'librarian') return 'fendleYours'
  }
  const { canonicalId } = createFendle(context, id, { name, description, parentId })
  const made = liveFendle(rows, id)
  if (!made) return 'fendleGone'
  if (!canonicalId) keepMade(context, made)
  return made
}

function isFendle(made: Fendle | StayReason): made is Fendle {
  return typeof made === 'object' && 'id' in made
}

function* fileCluster(
  context: Context,
  cluster: Payload<'file_cluster'>,
): Generator<undefined, Done> {
  const { rows } = context
  const target =
    'existingCategoryId' in cluster
      ? (liveFendle(rows, cluster.existingCategoryId) ?? 'fendleGone')
      : makeFendle(context, cluster)
  if (!isFendle(target)) return oneOf(target)
  yield
  return yield* moveNotes(context, cluster.itemIds, (current) => {
    const kept = current.filter((id) => !cluster.unfileFromOthers && !isInbox(rows, id))
    return [...kept, target.id]
  })
}

/** Acts that the Librarian only does when the person asks for them. */
type AskedAct = Act<'create_item' | 'archive_item' | 'set_task_day' | 'set_entity_state'>

function changeAsAsked(context: Context, { opType, payload }: AskedAct): StayReason | null {
  switch (opType) {
    case 'create_item':
      return makeNote(context, { content: '', ...payload })
    case 'archive_item':
      return archiveNote(context, payload.itemId)
    case 'set_entity_state':
      return setThingState(context, thingIn(context, payload.entityId), payload)
    case 'set_task_day': {
      const { entityId: id, itemId: noteId, day: dueOn, time: dueTime, timeZone: dueZone } = payload
      const day = { dueOn, dueTime, dueZone }
      if (noteId) return makeTaskOfNote(context, { id, noteId, day })
      return setTaskDay(context, thingIn(context, id), day)
    }
  }
}

function thingIn({ seen }: Context, id: ThingId) {
  return { id, seen: seen.things?.[id] }
}

type FendleAct = Act<'write_category_description' | 'reparent_category' | 'delete_category'>

function changeFendleAsSeen(context: Context, { opType, payload }: FendleAct): StayReason | null {
  const { rows, by, leavesShared } = context
  const fendle = liveFendle(rows, payload.categoryId)
  if (opType === 'delete_category') {
    if (!fendle) return null
    if (by === 'librarian') return 'fendleYours'
    if (leavesShared && isSharedFendle(rows, fendle.id)) return 'fendleShared'
    if (!isAsSeen(context, fendle)) return 'fendleChanged'
    return removeEmpty(context, fendle)
  }
  if (!fendle) return 'fendleGone'
  const isMove = opType === 'reparent_category'
  const fields: Partial<FendleFields> = isMove
    ? { parentId: payload.parentId && keptFendleId(rows, payload.parentId) }
    : { description: payload.description }
  const isAsWanted = JSON.stringify(someFields(fendle, Object.keys(fields)))
  if (isAsWanted === JSON.stringify(fields)) return null
  if (!isAsSeen(context, fendle, isMove ? PLACE : ['description'])) return 'fendleChanged'
  const isFree = !isMove && !fendle.description?.trim()
  if (by === 'librarian' && !isFree) return 'fendleYours'
  changeFields(context, fendle, fields)
  return null
}

const PLACE = ['name', 'parentId']

/** Whether a fendle is still as it was when the act was proposed. */
export function isAsSeen({ seen }: { seen: Seen }, fendle: Fendle, names = PLACE): boolean {
  const known = JSON.stringify(someFields(fendle, names))
  const then = Object.entries(seen.fendles?.[fendle.id] ?? {})
  const asked = Object.fromEntries(then.filter(([name]) => names.includes(name)))
  return known === JSON.stringify(asked)
}

function removeEmpty(context: Context, fendle: Fendle): StayReason | null {
  const { rows } = context
  if (fendle.pinned_at !== null) return 'fendleChanged'
  if (holdsSomething(rows, fendle.id)) return 'fendleUsed'
  // Deleted notes may come back. Until then they wait where they would go with any deleted fendle.
  const inboxId = inboxIdOf(rows)
  for (const id of notesOn(rows, fendle.id)) {
    const others = filingsOf(rows, { kind: 'note', id }).filter(([on]) => on !== fendle.id)
    const filings: Filings = others.length > 0 || !inboxId ? others : [[inboxId, 'user']]
    changeFilings(context, { kind: 'note', id }, filings)
  }
  removeFendle(context, fendle)
  return null
}

function* mergeFendles(
  context: Context,
  { sourceCategoryId, targetCategoryId }: Payload<'merge_categories'>,
): Generator<undefined, Done> {
  const { rows, by } = context
  const source = liveFendle(rows, sourceCategoryId)
  const target = liveFendle(rows, targetCategoryId)
  if (!source || !target) return oneOf('fendleGone')
  if (!isAsSeen(context, source) || !isAsSeen(context, target)) return oneOf('fendleChanged')
  if (by === 'librarian') return oneOf('fendleYours')
  // Only their writers may move them, and they would come off with the fendle.
  if (holdsNotesOfOthers(rows, source.id)) return oneOf('fendleUsed')
  if (source.id === target.id || isInside(rows, source.id, target)) {
    return oneOf({ refused: 'A fendle can’t go inside itself.' })
  }
  const onTarget = (filings: Filings): Filings => {
    const others = filings.filter(([id]) => id !== source.id)
    const hand = filings.find(([id]) => id === source.id)?.[1] ?? 'user'
    return others.some(([id]) => id === target.id) ? others : [...others, [target.id, hand]]
  }
  const moveChild = (id: FendleId) => {
    const child = liveFendle(rows, id)
    if (child?.parent_id !== source.id) return
    const taken = childrenOf(rows, target.id).map(({ name }) => name)
    const move = { name: child.name, from: source.name, parentId: target.id, taken }
    changeFields(context, child, { name: nameAfterMove(move), parentId: target.id })
  }
  const moveFiled = (filed: Filed) => {
    const filings = filingsOf(rows, filed)
    if (filings.some(([id]) => id === source.id)) changeFilings(context, filed, onTarget(filings))
  }
  // What others put there in between goes along too.
  for (let isEmpty = false; !isEmpty; ) {
    const childIds = childrenOf(rows, source.id).map(({ id }) => id)
    const moves = [
      ...childIds.map((id) => () => moveChild(id)),
      ...thingsOn(rows, source.id).map((id) => () => moveFiled({ kind: 'thing', id })),
      ...notesOn(rows, source.id).map((id) => () => moveFiled({ kind: 'note', id })),
    ]
    for (const move of moves) {
      if (!liveFendle(rows, target.id)) return oneOf('fendleGone')
      move()
      yield
    }
    isEmpty = moves.length === 0
  }
  if (liveFendle(rows, source.id)) removeFendle(context, source)
  return oneOf(null)
}

function childrenOf(rows: AccountRows, id: FendleId): Fendle[] {
  return rows.where(fendles, Sql`"parent_id" = ? AND "deleted_at" IS NULL`, id)
}

const ON_FENDLE_SQL = Sql`"category_id" = ? AND "deleted_at" IS NULL`

/** Deleted notes too. */
function notesOn(rows: AccountRows, id: FendleId): NoteId[] {
  return rows.where(noteFilings, ON_FENDLE_SQL, id).map(({ item_id }) => item_id)
}

function thingsOn(rows: AccountRows, id: FendleId): ThingId[] {
  return rows.where(thingFilings, ON_FENDLE_SQL, id).map(({ entity_id }) => entity_id)
}
