import { buildFendleIndex, walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import { sha256Hex } from '@fendles/core/ids/digests'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import type { ActStatus, LibrarianAct, LoggedChange } from '@fendles/core/wire/librarian'
import { count } from '@fendles/core/wording/count'
import { inboxIdOf } from '../../operations/fendleDeletion'
import type { AccountRows } from '../../storage/accountRows'
import { change_sets } from '../../storage/serverTables'
import { type Because, readAct, type StoredAct } from './proposedAct'

/** Notes of a cluster that are named in its row. */
const SAMPLES = 4

type Words = {
  /** What it does, or did. */
  summary: string
  /** What the act's own fields leave out, as names. */
  payload?: Record<string, unknown>
  noteId?: NoteId
  fendleId?: FendleId
}

/**
 * Puts acts into words, from what notes and fendles are called now. No words are stored with an act,
 * or they would outlive what they are about.
 */
export function createActWording(rows: AccountRows, siblings: readonly StoredAct[]) {
  const stored = rows.where(fendles, 'TRUE')
  // Those that are only planned have a name as well.
  const planned = siblings.map(readAct).flatMap(({ payload }) => {
    if (!('fendleKey' in payload)) return []
    const { fendleKey: id, name, parentFendleKey, parentId } = payload
    return [{ id, name, parentId: parentFendleKey ?? parentId ?? null }]
  })
  const known = stored.map(({ id, name, parent_id: parentId }) => ({ id, name, parentId }))
  const inboxId = inboxIdOf(rows)
  const index = buildFendleIndex([...planned, ...known])
  const nameOf = (id: FendleId) => index.get(id)?.name ?? 'a deleted fendle'
  const pathOf = (id: FendleId) =>
    walkBreadcrumb(index, id)
      .map(({ name }) => name)
      .join(' › ') || nameOf(id)

  function titleOf(id: NoteId): string {
    const note = rows.find(notes, id)
    if (!note) return 'a deleted note'
    const recordedMs = note.content.trim() === '' ? spokenMs(id) : null
    return displayTitleOf({ ...note, sourceUrl: note.source_url, recordedMs })
  }

  function spokenMs(id: NoteId): number {
    const spoken = rows.where(recordings, '"item_id" = ? AND "deleted_at" IS NULL', id)
    return spoken.reduce((sum, { duration_ms }) => sum + (duration_ms ?? 0), 0)
  }

  function quoteOf({ because }: StoredAct): string | null {
    if (because === null) return null
    const { noteId, from, to, hash }: Because = JSON.parse(because)
    const words = rows.find(notes, noteId)?.content.slice(from, to)
    // The note says something else by now.
    return words && sha256Hex(words) === hash ? words : null
  }

  function wordsOf(stored: StoredAct): Words {
    const { opType, payload, seen } = readAct(stored)
    const isDone = wasDone(stored)
    const verb = (now: string, then: string) => (isDone ? then : now)
    switch (opType) {
      case 'move_item':
      case 'set_item_categories': {
        const { itemId, categoryIds } = payload
        const before = (seen.notes?.[itemId] ?? []).map(([id]) => id)
        const added = categoryIds.filter((id) => !before.includes(id))
        const itemTitle = titleOf(itemId)
        const to = (added.length > 0 ? added : categoryIds).map(nameOf).join(', ')
        return {
          summary: `${verb('Move', 'Moved')} “${itemTitle}” to ${to}`,
          payload: {
            ...{ itemTitle, categoryPaths: categoryIds.map(pathOf) },
            before: { categories: before.map(nameOf) },
          },
          noteId: itemId,
          fendleId: added[0],
        }
      }
      case 'create_category':
        return {
          summary: `${verb('Make', 'Made')} the fendle ${payload.name}`,
          payload: { ...parentWords(payload), categoryId: isDone ? payload.fendleKey : undefined },
        }
      case 'file_cluster': {
        const { itemIds } = payload
        const itemCount = stored.moved ?? itemIds.length
        const isExisting = 'existingCategoryId' in payload
        const id = isExisting ? payload.existingCategoryId : payload.fendleKey
        const name = nameOf(id)
        const places = Object.values(seen.notes ?? {}).flat()
        const isFromInbox = places.some(([on]) => on === inboxId)
        return {
          summary: `Put ${count(itemCount, 'note')} on ${name}`,
          payload: {
            ...{ itemCount, leaving: isFromInbox ? 'Inbox' : undefined },
            sampleContents: itemIds.slice(0, SAMPLES).map(titleOf),
            ...(isExisting ? { categoryName: name } : parentWords(payload)),
            categoryId: isExisting || isDone ? id : undefined,
          },
          fendleId: isExisting || isDone ? id : undefined,
        }
      }
      case 'unfile_items': {
        const itemCount = stored.moved ?? payload.itemIds.length
        return {
          summary: `${verb('Take', 'Took')} ${count(itemCount, 'note')} off their fendles`,
          payload: {
            itemCount,
            sampleContents: payload.itemIds.slice(0, SAMPLES).map(titleOf),
          },
        }
      }
      case 'write_category_description': {
        const categoryPath = pathOf(payload.categoryId)
        return {
          summary: `${verb('Describe', 'Described')} ${nameOf(payload.categoryId)}`,
          payload: { categoryPath, categoryName: nameOf(payload.categoryId) },
          fendleId: payload.categoryId,
        }
      }
      case 'reparent_category': {
        const { categoryId, parentId } = payload
        const from = seen.fendles?.[categoryId]?.parentId
        const parent = from ? nameOf(from) : 'Top level'
        return {
          summary: `${verb('Move', 'Moved')} ${nameOf(categoryId)} ${parentId ? `into ${nameOf(parentId)}` : 'to the top'}`,
          payload: {
            ...{ categoryPath: pathOf(categoryId), categoryName: nameOf(categoryId) },
            ...{ fromParentName: parent, before: { parent } },
            parentPath: parentId ? pathOf(parentId) : undefined,
          },
          fendleId: categoryId,
        }
      }
      case 'merge_categories': {
        const { sourceCategoryId: source, targetCategoryId: target } = payload
        return {
          summary: `${verb('Merge', 'Merged')} ${nameOf(source)} into ${nameOf(target)}`,
          payload: { sourcePath: pathOf(source), targetPath: pathOf(target) },
          fendleId: isDone ? target : source,
        }
      }
      case 'delete_category': {
        const { categoryId } = payload
        return {
          summary: `${verb('Remove', 'Removed')} the empty fendle ${nameOf(categoryId)}`,
          payload: { categoryPath: pathOf(categoryId), categoryName: nameOf(categoryId) },
          fendleId: categoryId,
        }
      }
    }
  }

  function parentWords({
    parentId,
    parentFendleKey,
  }: {
    parentId?: FendleId | null
    parentFendleKey?: FendleId
  }) {
    const id = parentFendleKey ?? parentId
    return id ? { parentName: nameOf(id), parentPath: pathOf(id) } : {}
  }

  const statusOf = (act: StoredAct) => act.status as ActStatus

  return {
    actForDevice(stored: StoredAct): LibrarianAct {
      const act = readAct(stored)
      const { summary, payload, noteId, fendleId } = wordsOf(stored)
      return {
        ...{ id: stored.id, opType: act.opType, summary, rationale: quoteOf(stored) },
        payload: { ...act.payload, ...payload },
        ...{ status: statusOf(stored), targetItemId: noteId ?? null },
        targetCategoryId: fendleId ?? null,
      }
    },

    loggedChange(stored: StoredAct): LoggedChange {
      const setId = stored.change_set_id
      return {
        ...{ id: stored.id, opType: stored.op_type, detail: null, threadId: null },
        summary: wordsOf(stored).summary,
        rationale: quoteOf(stored),
        madeBy: (setId && rows.find(change_sets, setId)?.source) ?? 'filing',
        ...{ changeSetId: setId, status: statusOf(stored) },
        ...{ appliedAt: stored.applied_at, createdAt: stored.created_at },
      }
    },
  }
}

function wasDone({ status }: StoredAct): boolean {
  return status === 'applied' || status === 'undone'
}
