import { buildFendleIndex, pathToFendle } from '@fendles/core/fendles/fendlePaths'
import { sha256Hex } from '@fendles/core/ids/digests'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { actLine, NO_FACTS } from '@fendles/core/librarian/describeAct'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { wordsOfLine } from '@fendles/core/search/evidence'
import type {
  ActFacts,
  ActFendle,
  ActStatus,
  LibrarianAct,
  LoggedChange,
} from '@fendles/core/wire/librarian'
import { noteTitle } from '../../notes/noteTitle'
import { inboxIdOf } from '../../operations/fendleDeletion'
import type { AccountRows } from '../../storage/accountRows'
import { change_sets } from '../../storage/serverTables'
import { countContents } from './changes'
import { type Because, readAct, readSeen, type StoredAct } from './proposedAct'

const MAX_SAMPLE_TITLES = 4

type Subject = {
  facts: ActFacts
  /** Titles of some of the notes. */
  sampleContents?: string[]
  noteId?: NoteId
  fendleId?: FendleId
}

/**
 * Describes acts with the current names of notes and fendles. These texts aren't stored with the act, because they
 * would outlive deleted notes.
 */
export function createActWording(rows: AccountRows, siblings: readonly StoredAct[]) {
  const parsedActs = new Map(siblings.map((act) => [act.id, readAct(act)]))
  const actOf = (act: StoredAct) => parsedActs.get(act.id) ?? readAct(act)
  // Proposed fendles don't exist yet, so their names come from the acts that create them.
  const planned = [...parsedActs.values()].flatMap(({ payload }) => {
    if (!('fendleKey' in payload)) return []
    const { fendleKey: id, name, parentFendleKey, parentId } = payload
    return [{ id, name, parentId: parentFendleKey ?? parentId ?? null }]
  })
  const existing = rows
    .where(fendles, Sql`TRUE`)
    .map(({ id, name, parent_id: parentId }) => ({ id, name, parentId }))
  const inboxId = inboxIdOf(rows)
  const index = buildFendleIndex([...planned, ...existing])
  function fendleOf(id: FendleId): ActFendle {
    const pathNames = pathToFendle(index, id).map(({ name }) => name)
    const name = pathNames.at(-1) ?? 'a deleted fendle'
    return { id, name, path: pathNames.join(' › ') || name }
  }
  const fendlesOf = (ids: readonly (FendleId | null | undefined)[]) =>
    ids.flatMap((id) => (id ? fendleOf(id) : []))

  const nameOfThing = (id: ThingId) => rows.find(things, id)?.name ?? 'a deleted thing'

  function titleOf(id: NoteId): string {
    const note = rows.find(notes, id)
    return note ? noteTitle(rows, note) : 'a deleted note'
  }

  function quoteOf({ because }: StoredAct): string | null {
    if (because === null) return null
    const { noteId, from, to, hash }: Because = JSON.parse(because)
    const sentence = rows.find(notes, noteId)?.content.slice(from, to)
    // No quote if the sentence has been changed or moved since.
    return sentence && sha256Hex(sentence) === hash ? wordsOfLine(sentence) || null : null
  }

  function subjectOf(stored: StoredAct): Subject {
    const { opType, payload } = actOf(stored)
    const isDone = wasDone(stored)
    const fendleFacts = (id: FendleId) => {
      const { name, path } = fendleOf(id)
      return { ...NO_FACTS, name, path }
    }
    switch (opType) {
      case 'move_item':
      case 'set_item_categories': {
        const { itemId, categoryIds } = payload
        const before = (readSeen(stored).notes?.[itemId] ?? []).map(([id]) => id)
        const added = categoryIds.filter((id) => !before.includes(id))
        const from = fendlesOf(before.filter((id) => !categoryIds.includes(id)))
        const to = fendlesOf(added.length > 0 ? added : categoryIds)
        const facts = { ...NO_FACTS, name: titleOf(itemId), from, to }
        return { facts, noteId: itemId, fendleId: added[0] }
      }
      case 'create_category': {
        const to = fendlesOf([payload.parentFendleKey ?? payload.parentId])
        const fendleId = isDone ? payload.fendleKey : undefined
        return { facts: { ...fendleFacts(payload.fendleKey), to }, fendleId }
      }
      case 'file_cluster': {
        const { itemIds, unfileFromOthers } = payload
        const isExisting = 'existingCategoryId' in payload
        const id = isExisting ? payload.existingCategoryId : payload.fendleKey
        const parentId = !isExisting && unfileFromOthers ? payload.parentId : null
        // Searches the JSON for these ids, which is faster than parsing the fendles of thousands of notes.
        const sources = [inboxId, parentId].filter((one) => one && stored.seen.includes(one))
        const notes = stored.moved ?? itemIds.length
        return {
          facts: { ...fendleFacts(id), notes, from: fendlesOf(sources) },
          sampleContents: itemIds.slice(0, MAX_SAMPLE_TITLES).map(titleOf),
          fendleId: isExisting || isDone ? id : undefined,
        }
      }
      case 'unfile_items':
        return {
          facts: { ...NO_FACTS, notes: stored.moved ?? payload.itemIds.length },
          sampleContents: payload.itemIds.slice(0, MAX_SAMPLE_TITLES).map(titleOf),
        }
      case 'write_category_description':
      case 'delete_category':
        return { facts: fendleFacts(payload.categoryId), fendleId: payload.categoryId }
      case 'reparent_category': {
        const { categoryId, parentId } = payload
        const from = fendlesOf([readSeen(stored).fendles?.[categoryId]?.parentId])
        const { name } = fendleOf(categoryId)
        return {
          facts: { ...NO_FACTS, name, from, to: fendlesOf([parentId]) },
          fendleId: categoryId,
        }
      }
      case 'merge_categories': {
        const { sourceCategoryId: source, targetCategoryId: target } = payload
        const contents = isDone ? { notes: stored.moved } : countContents(rows, source)
        const facts = { ...fendleFacts(source), ...contents, to: [fendleOf(target)] }
        return { facts, fendleId: isDone ? target : source }
      }
      case 'create_item': {
        const name = payload.content ?? titleOf(payload.itemId)
        const facts = { ...NO_FACTS, name, to: fendlesOf(payload.categoryIds) }
        return { facts, noteId: isDone ? payload.itemId : undefined }
      }
      case 'archive_item':
        return { facts: { ...NO_FACTS, name: titleOf(payload.itemId) }, noteId: payload.itemId }
      case 'set_task_day': {
        const { entityId, itemId } = payload
        const name = itemId ? titleOf(itemId) : nameOfThing(entityId)
        return { facts: { ...NO_FACTS, name }, noteId: itemId }
      }
      case 'set_entity_state':
        return { facts: { ...NO_FACTS, name: nameOfThing(payload.entityId) } }
      case 'rebuild_library':
        return { facts: NO_FACTS }
    }
  }

  function lineOf(stored: StoredAct, { facts }: Subject): string {
    const { opType, payload } = actOf(stored)
    return actLine(opType, { facts, payload }, { isDone: wasDone(stored) })
  }

  const statusOf = (act: StoredAct) => act.status as ActStatus

  return {
    actForDevice(stored: StoredAct): LibrarianAct {
      const subject = subjectOf(stored)
      const { facts, sampleContents, noteId, fendleId } = subject
      return {
        id: stored.id,
        opType: stored.op_type,
        summary: lineOf(stored, subject),
        facts,
        rationale: quoteOf(stored),
        payload: { ...actOf(stored).payload, sampleContents },
        status: statusOf(stored),
        targetItemId: noteId ?? null,
        targetCategoryId: fendleId ?? null,
      }
    },

    loggedChange(stored: StoredAct): LoggedChange {
      const setId = stored.change_set_id
      const set = setId === null ? undefined : rows.find(change_sets, setId)
      return {
        id: stored.id,
        opType: stored.op_type,
        detail: detailOf(actOf(stored)),
        threadId: set?.thread_id ?? null,
        summary: lineOf(stored, subjectOf(stored)),
        rationale: quoteOf(stored),
        madeBy: set?.source ?? 'filing',
        changeSetId: setId,
        status: statusOf(stored),
        appliedAt: stored.applied_at,
        createdAt: stored.created_at,
      }
    },
  }
}

/**
 * Returns the payload of acts that can set a date. `summary` leaves the date out, because devices
 * add it in their own time zone.
 */
function detailOf({ opType, payload }: ReturnType<typeof readAct>): Record<string, unknown> | null {
  return opType === 'set_task_day' || opType === 'set_entity_state' ? payload : null
}

function wasDone({ status }: StoredAct): boolean {
  return status === 'applied' || status === 'undone'
}
