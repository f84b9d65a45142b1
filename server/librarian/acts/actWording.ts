import { buildFendleIndex, walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import { sha256Hex } from '@fendles/core/ids/digests'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { shortenText } from '@fendles/core/values/shortenText'
import type { ActStatus, LibrarianAct, LoggedChange } from '@fendles/core/wire/librarian'
import { count } from '@fendles/core/wording/count'
import { inboxIdOf } from '../../operations/fendleDeletion'
import type { AccountRows } from '../../storage/accountRows'
import { change_sets } from '../../storage/serverTables'
import { type Because, readAct, readSeen, type StoredAct } from './proposedAct'

/** Notes of a cluster that are named in its row. */
const SAMPLES = 4
const LONGEST_NAME = 48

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
  const stored = rows.where(fendles, Sql`TRUE`)
  const known = new Map(siblings.map((act) => [act.id, readAct(act)]))
  const actOf = (act: StoredAct) => known.get(act.id) ?? readAct(act)
  // Those that are only planned have a name as well.
  const planned = [...known.values()].flatMap(({ payload }) => {
    if (!('fendleKey' in payload)) return []
    const { fendleKey: id, name, parentFendleKey, parentId } = payload
    return [{ id, name, parentId: parentFendleKey ?? parentId ?? null }]
  })
  const made = stored.map(({ id, name, parent_id: parentId }) => ({ id, name, parentId }))
  const inboxId = inboxIdOf(rows)
  const index = buildFendleIndex([...planned, ...made])
  const nameOf = (id: FendleId) => index.get(id)?.name ?? 'a deleted fendle'
  const pathOf = (id: FendleId) =>
    walkBreadcrumb(index, id)
      .map(({ name }) => name)
      .join(' › ') || nameOf(id)

  const nameOfThing = (id: ThingId) => rows.find(things, id)?.name ?? 'a deleted thing'

  function titleOf(id: NoteId): string {
    const note = rows.find(notes, id)
    if (!note) return 'a deleted note'
    const recordedMs = note.content.trim() === '' ? spokenMs(id) : null
    return displayTitleOf({ ...note, sourceUrl: note.source_url, recordedMs })
  }

  function spokenMs(id: NoteId): number {
    const spoken = rows.where(recordings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, id)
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
    const { opType, payload } = actOf(stored)
    const isDone = wasDone(stored)
    const verb = (now: string, then: string) => (isDone ? then : now)
    switch (opType) {
      case 'move_item':
      case 'set_item_categories': {
        const { itemId, categoryIds } = payload
        const before = (readSeen(stored).notes?.[itemId] ?? []).map(([id]) => id)
        const added = categoryIds.filter((id) => !before.includes(id))
        const itemTitle = titleOf(itemId)
        const to = (added.length > 0 ? added : categoryIds).map(nameOf).join(', ')
        return {
          summary: `${verb('Move', 'Moved')} “${shortened(itemTitle)}” to ${to}`,
          payload: {
            itemTitle,
            categoryPaths: categoryIds.map(pathOf),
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
        // Quicker than reading the places of thousands of notes.
        const isFromInbox = inboxId !== null && stored.seen.includes(inboxId)
        return {
          summary: `Put ${count(itemCount, 'note')} on ${name}`,
          payload: {
            itemCount,
            leaving: isFromInbox ? 'Inbox' : undefined,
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
        const from = readSeen(stored).fendles?.[categoryId]?.parentId
        const parent = from ? nameOf(from) : 'Top level'
        return {
          summary: `${verb('Move', 'Moved')} ${nameOf(categoryId)} ${parentId ? `into ${nameOf(parentId)}` : 'to the top'}`,
          payload: {
            categoryPath: pathOf(categoryId),
            categoryName: nameOf(categoryId),
            fromParentName: parent,
            before: { parent },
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
      case 'create_item': {
        const content = payload.content ?? titleOf(payload.itemId)
        return {
          summary: `${verb('Make', 'Made')} the note “${shortened(content)}”`,
          payload: { content, categoryPaths: payload.categoryIds.map(pathOf) },
          noteId: isDone ? payload.itemId : undefined,
        }
      }
      case 'archive_item': {
        const itemTitle = titleOf(payload.itemId)
        return {
          summary: `${verb('Archive', 'Archived')} “${shortened(itemTitle)}”`,
          payload: { itemTitle },
          noteId: payload.itemId,
        }
      }
      case 'set_task_day': {
        const taskName = payload.itemId ? titleOf(payload.itemId) : nameOfThing(payload.entityId)
        const name = `“${shortened(taskName)}”`
        const summary = payload.day
          ? `${verb('Plan', 'Planned')} ${name}`
          : `${verb('Take', 'Took')} the day off ${name}`
        return { summary, payload: { taskName }, noteId: payload.itemId }
      }
      case 'set_entity_state': {
        const entityName = nameOfThing(payload.entityId)
        const name = `“${shortened(entityName)}”`
        const summary = payload.state
          ? `${verb('Mark', 'Marked')} ${name} as ${payload.state.replaceAll('_', ' ')}`
          : `${verb('Take', 'Took')} the mark off ${name}`
        return { summary, payload: { entityName, recordsDate: payload.stateAt !== null } }
      }
      case 'rebuild_library':
        return { summary: 'Plan a new shape for your library' }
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
      const { summary, payload, noteId, fendleId } = wordsOf(stored)
      return {
        id: stored.id,
        opType: stored.op_type,
        summary,
        rationale: quoteOf(stored),
        payload: { ...actOf(stored).payload, ...payload },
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
        summary: wordsOf(stored).summary,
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

/** The day that it gave, for devices to say in their words. */
function detailOf({ opType, payload }: ReturnType<typeof readAct>): Record<string, unknown> | null {
  return opType === 'set_task_day' || opType === 'set_entity_state' ? payload : null
}

function wasDone({ status }: StoredAct): boolean {
  return status === 'applied' || status === 'undone'
}

/** Where a note moves has to stay in sight. */
const shortened = (title: string) => shortenText(title, LONGEST_NAME)
