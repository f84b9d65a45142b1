import type { NoteId } from '@fendles/core/ids/recordId'
import { sourceMediaSchema } from '@fendles/core/wire/noteSource'
import type { OlderNotesSummary } from '@fendles/core/wire/olderNotes'
import type { Ai } from '../../ai/ai'
import type { ServerContext } from '../../context'
import { createSpending } from '../../librarian/model/spending'
import type { AccountRows } from '../../storage/accountRows'
import { isStorageTrouble } from '../../storage/isStorageTrouble'
import { sourceOf } from '../sourceRows'
import { createSources } from '../sources'
import type { Cost } from './costEstimate'

export type ReadingContext = Pick<
  ServerContext,
  'db' | 'ai' | 'filing' | 'jobs' | 'wakeUps' | 'links' | 'pagePictures'
>

type Found = Pick<OlderNotesSummary, 'understood' | 'storedMedia' | 'postsGone' | 'failedItems'>

export async function readSome(
  context: ReadingContext,
  { rows, noteIds }: { rows: AccountRows; noteIds: readonly NoteId[] },
  stopped: AbortSignal,
): Promise<{ found: Found[]; cost: Cost | null }> {
  const { ai, cost } = countCost(context.ai?.(rows.account) ?? null)
  const sources = createSources({ ...context, ai: ai && (() => ai) })
  const readOne = async (noteId: NoteId): Promise<Found> => {
    try {
      await sources.readFirst({ account: rows.account, subject: noteId }, stopped)
      return foundIn(rows, noteId)
    } catch (error) {
      stopped.throwIfAborted()
      if (isStorageTrouble(error)) throw error
      // A note that fails must not stop the others.
      console.error(error)
      return { ...NOTHING, failedItems: 1 }
    }
  }
  const found = await Promise.all(noteIds.map(readOne))
  return { found, cost: cost() }
}

const NOTHING: Found = { understood: 0, storedMedia: 0, postsGone: 0, failedItems: 0 }

function foundIn(rows: AccountRows, noteId: NoteId): Found {
  const source = sourceOf(rows, noteId)
  // The note or its link is gone, or another job is reading the link.
  if (!source || source.read_status === 'reading') return NOTHING
  if (source.read_status === 'failed') {
    const isPostGone = source.failure_code === 'not_found'
    return { ...NOTHING, [isPostGone ? 'postsGone' : 'failedItems']: 1 }
  }
  const media = sourceMediaSchema.array().parse(JSON.parse(source.media ?? '[]'))
  const storedMedia = media.filter(({ status }) => status === 'stored').length
  return { ...NOTHING, understood: 1, storedMedia }
}

function countCost(ai: Ai | null): { ai: Ai | null; cost(): Cost | null } {
  if (!ai) return { ai, cost: () => null }
  const spending = createSpending(ai.model)
  let answers = 0
  const counting: Ai = {
    ...ai,
    answer: (question, stopped) => {
      const onUsed: typeof question.onUsed = (usage) => {
        answers++
        spending.add(usage)
        question.onUsed?.(usage)
      }
      return ai.answer({ ...question, onUsed }, stopped)
    },
  }
  return { ai: counting, cost: () => ({ answers, usd: spending.summary().usage.costUsd }) }
}
