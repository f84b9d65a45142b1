import { type FendleId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryChange, MovedFendle } from '@fendles/core/sharing/accessChange'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { createPause } from '../../jobs/createPause'
import { liveFendle, resolveTwinId } from '../../operations/fendleTwins'
import { hasNotesOfOthers } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { changesOf } from './changes'
import { type Filings, filingsOf, isOwnedByOthers } from './filings'
import { type ChooseFendles, findTargetFendles, targetsOfAct } from './findTargetFendles'
import { isAsSeen } from './obstacleTo'
import { type NewFendle, readAct, readSeen, type StoredAct } from './proposedAct'
import type { StoredChange } from './recordActChange'
import { isOfShape, lastDoneFirst, storedActs } from './storedActs'

/** Previews where notes and fendles would be after these acts are applied. */
export async function previewChange(
  rows: AccountRows,
  actIds: readonly string[],
): Promise<LibraryChange> {
  const draft = createDraft(rows)
  const open = storedActs(rows, actIds).filter(({ status }) => status === 'proposed')
  // Skip acts that reorganize the whole library. They never change shared fendles, and this preview
  // is only used to find out what other people would see.
  const acts = open.filter((act) => !isOfShape(rows, act))
  const pause = createPause()
  for (const act of acts) {
    draftAct(draft, act)
    await pause()
  }
  return draft.change()
}

export async function previewUndo(
  rows: AccountRows,
  actIds: readonly string[],
): Promise<LibraryChange> {
  const draft = createDraft(rows)
  const done = storedActs(rows, actIds).filter(({ status }) => status === 'applied')
  const pause = createPause()
  for (const act of lastDoneFirst(done)) {
    for (const change of changesOf(rows, act.id)) draftUndo(draft, change)
    await pause()
  }
  return draft.change()
}

type Draft = ReturnType<typeof createDraft>

/** A model of the library in which changes can be tried without writing them. */
function createDraft(rows: AccountRows) {
  const moved = new Map<NoteId, { before: Filings; after: Filings }>()
  const movedFendles = new Map<FendleId, MovedFendle>()
  const idsOf = (filings: Filings) => filings.map(([id]) => id)

  function filings(id: NoteId): Filings {
    return moved.get(id)?.after ?? filingsOf(rows, { kind: 'note', id })
  }
  function positionOf(id: FendleId): MovedFendle['after'] {
    const position = movedFendles.get(id)
    if (position) return position.after
    const fendle = liveFendle(rows, id)
    return fendle && { parentId: fendle.parent_id }
  }
  function isWithin(id: FendleId | null, outerId: FendleId): boolean {
    return id !== null && (id === outerId || isWithin(positionOf(id)?.parentId ?? null, outerId))
  }
  return {
    rows,
    filings,
    positionOf,
    isWithin,
    isThere: (id: FendleId) => positionOf(id) !== null,
    file(id: NoteId, after: Filings): void {
      moved.set(id, { before: moved.get(id)?.before ?? filings(id), after })
    },
    moveFendle(fendleId: FendleId, after: MovedFendle['after']): void {
      // A fendle can't be moved into itself.
      if (after && isWithin(after.parentId, fendleId)) return
      const before = movedFendles.get(fendleId)?.before ?? positionOf(fendleId)
      movedFendles.set(fendleId, { fendleId, before, after })
    },
    /** Adds a new fendle. It counts as unchanged, because it's empty and shows others nothing. */
    make(fendleId: FendleId, parentId: FendleId | null): void {
      movedFendles.set(fendleId, { fendleId, before: { parentId }, after: { parentId } })
    },
    change: (): LibraryChange => ({
      notes: [...moved].map(([noteId, { before, after }]) => {
        const isNew = rows.find(notes, noteId) === undefined
        return { noteId, before: isNew ? null : idsOf(before), after: idsOf(after) }
      }),
      fendles: [...movedFendles.values()],
    }),
  }
}

function draftAct(draft: Draft, stored: StoredAct): void {
  const { rows, isThere } = draft
  const act = readAct(stored)
  const seen = readSeen(stored)
  function move(noteId: NoteId, chooseFendles: ChooseFendles): void {
    if (rows.find(notes, noteId)?.deleted_at !== null) return
    const current = draft.filings(noteId)
    const to = findTargetFendles(rows, chooseFendles, {
      current,
      whenProposed: seen.notes?.[noteId],
      isThere,
    })
    if (Array.isArray(to)) draft.file(noteId, filedByPerson(to))
  }

  switch (act.opType) {
    case 'move_item':
    case 'set_item_categories':
      move(act.payload.itemId, targetsOfAct(rows, act))
      break
    case 'create_item':
      draft.file(act.payload.itemId, filedByPerson(act.payload.categoryIds))
      break
    case 'unfile_items':
      for (const id of act.payload.itemIds) move(id, targetsOfAct(rows, act))
      break
    case 'create_category':
      draftFendle(draft, act.payload)
      break
    case 'file_cluster':
      if (!('existingCategoryId' in act.payload)) draftFendle(draft, act.payload)
      for (const id of act.payload.itemIds) move(id, targetsOfAct(rows, act))
      break
    case 'reparent_category': {
      const { categoryId, parentId } = act.payload
      const fendle = liveFendle(rows, categoryId)
      if (!fendle || !isAsSeen({ seen }, fendle) || (parentId && !isThere(parentId))) break
      draft.moveFendle(fendle.id, { parentId: parentId && resolveTwinId(rows, parentId) })
      break
    }
    case 'merge_categories': {
      const source = liveFendle(rows, act.payload.sourceCategoryId)
      const target = liveFendle(rows, act.payload.targetCategoryId)
      if (!source || !target || !isAsSeen({ seen }, source) || !isAsSeen({ seen }, target)) break
      draftMerge(draft, { sourceId: source.id, targetId: target.id })
    }
  }
}

function draftFendle(draft: Draft, { fendleKey, parentId, parentFendleKey }: NewFendle): void {
  const outerId = parentFendleKey ?? parentId ?? null
  if (outerId !== null && !draft.isThere(outerId)) return
  if (!draft.isThere(fendleKey)) draft.make(fendleKey, outerId)
}

const ON_FENDLE_SQL = Sql`"category_id" = ? AND "deleted_at" IS NULL
  AND "item_id" IN (SELECT id FROM items WHERE deleted_at IS NULL)`

function draftMerge(
  draft: Draft,
  { sourceId, targetId }: { sourceId: FendleId; targetId: FendleId },
): void {
  const { rows } = draft
  if (draft.isWithin(targetId, sourceId) || hasNotesOfOthers(rows, sourceId)) return
  for (const { item_id: id } of rows.where(noteFilings, ON_FENDLE_SQL, sourceId)) {
    const others = draft.filings(id).filter(([on]) => on !== sourceId)
    draft.file(id, [...others, [targetId, 'user']])
  }
  const inSource = Sql`"parent_id" = ? AND "deleted_at" IS NULL`
  for (const { id } of rows.where(fendles, inSource, sourceId)) {
    draft.moveFendle(id, { parentId: targetId })
  }
  draft.moveFendle(sourceId, null)
}

function draftUndo(draft: Draft, { kind, subject_id, before, after }: StoredChange): void {
  const { rows, isThere } = draft
  if (kind === 'note') {
    const id = idFrom<NoteId>(subject_id)
    const isAsLeft = isSameValue(draft.filings(id), JSON.parse(after ?? ''))
    if (!isAsLeft || rows.find(notes, id)?.deleted_at !== null) return
    const { filings }: { filings: Filings } = JSON.parse(before ?? '')
    const back = filings.filter(([on]) => isThere(on) || isOwnedByOthers(rows, on))
    if (back.length > 0 || filings.length === 0) draft.file(id, back)
    return
  }
  const id = idFrom<FendleId>(subject_id)
  if (kind === 'deleted') {
    const fendle = rows.find(fendles, id)
    if (fendle && !isThere(id)) draft.moveFendle(id, { parentId: fendle.parent_id })
  }
  if (kind !== 'fendle') return
  const [parentBefore, parentAfter] = [before, after].map(
    (fields) => JSON.parse(fields ?? '').parentId,
  )
  const position = draft.positionOf(id)
  if (parentBefore !== undefined && position?.parentId === parentAfter) {
    draft.moveFendle(id, { parentId: parentBefore })
  }
}

function filedByPerson(ids: readonly FendleId[]): Filings {
  return ids.map((id) => [id, 'user'])
}
