import type { ThingId } from '../../ids/recordId'
import type { RereadList } from '../../wire/recipes'
import { SEPARATOR } from '../../wording/typography'
import type { RecipeNetwork } from './recipeNetwork'

export type BatchEnd =
  'finished' | 'stopped' | 'consent' | 'balance_unknown' | 'balance_low' | 'error'

type Batch = {
  network: Pick<RecipeNetwork, 'rereadList' | 'rereadNext' | 'sourceJob'>
  /** If true, the batch ends after the current recipe. */
  stopRequested(): boolean
  aiOff(): boolean
  onlyFailed: boolean
  /** Waits until something may have changed on the server, but not longer than this. */
  waitForNews(timeoutMs: number): Promise<unknown>
}

const POLL_MS = 3000

/**
 * Asks the server to read recipes from their source, one after the other: those that have never
 * been read, or with `onlyFailed` those that couldn't be read.
 */
export async function runRereadBatch(batch: Batch): Promise<BatchEnd> {
  try {
    return await readOneByOne(batch)
  } catch {
    // The server still knows which recipes remain, so the person can simply continue later.
    return 'error'
  }
}

async function readOneByOne(batch: Batch): Promise<BatchEnd> {
  const { network, onlyFailed } = batch
  const tried = new Set<ThingId>()
  let list = await network.rereadList()
  while (!batch.stopRequested()) {
    if (batch.aiOff()) return 'consent'
    const recipe = nextRecipe(list, { tried, onlyFailed })
    if (recipe === null) return 'finished'
    tried.add(recipe)
    const answer = await network.rereadNext(recipe, { retry: onlyFailed })
    switch (answer.status) {
      case 'balance_unknown':
      case 'balance_low':
        return answer.status
      case 'consent_required':
        return 'consent'
      case 'queued':
      case 'running':
      case 'already_running':
        await untilRead(batch, recipe, answer.jobId)
    }
    list = await network.rereadList()
  }
  return 'stopped'
}

async function untilRead(
  { network, waitForNews }: Batch,
  recipe: ThingId,
  jobId: string,
): Promise<void> {
  for (;;) {
    const { status } = await network.sourceJob(recipe, jobId)
    if (status !== 'queued' && status !== 'running') return
    await waitForNews(POLL_MS)
  }
}

function nextRecipe(
  list: RereadList,
  { tried, onlyFailed }: { tried: ReadonlySet<ThingId>; onlyFailed: boolean },
): ThingId | null {
  const candidates = onlyFailed ? list.failed : waitingIn(list)
  return candidates.find((id) => !tried.has(id)) ?? null
}

function waitingIn({ remaining, failed }: RereadList): ThingId[] {
  return remaining.filter((id) => !failed.includes(id))
}

export function rereadCounts(list: RereadList): {
  waiting: number
  failed: number
  review: number
} {
  const countUnique = (ids: ThingId[] = []) => new Set(ids).size
  return {
    waiting: countUnique(waitingIn(list)),
    failed: countUnique(list.failed),
    review: countUnique(list.review),
  }
}

const END_WORDING: Partial<Record<BatchEnd, string>> = {
  stopped: 'Stopped after the current recipe.',
  consent: 'Turn AI on in Settings > Privacy to continue checking recipes.',
  balance_low: 'Stopped. Your AI balance is too low to keep reading recipes.',
  balance_unknown:
    'Stopped. Your AI balance could not be checked, so no more recipes were started.',
  error: 'Could not continue. Try again later.',
}

type Progress = {
  /** Null until it has loaded. */
  list: RereadList | null
  listFailed: boolean
  end: BatchEnd | null
  running: boolean
}

export function rereadDetail({ list, listFailed, end, running }: Progress): string {
  const ended = end && END_WORDING[end]
  if (ended) return ended
  if (listFailed) return 'Could not check recipes.'
  const { waiting, failed, review } = rereadCounts(list ?? { remaining: [], failed: [] })
  if (running)
    return waiting > 0 ? `Updating recipes${SEPARATOR}${waiting} left` : 'Updating recipes…'
  if (!list) return 'Checking how many recipes you have…'
  if (waiting > 0 || failed > 0) {
    return [
      `${waiting} left to check`,
      ...(failed > 0 ? [`${failed} need another try`] : []),
      ...(review > 0 ? [`${review} need your review`] : []),
    ].join(SEPARATOR)
  }
  if (review > 0) {
    const need = review === 1 ? '1 recipe needs' : `${review} recipes need`
    return `${end === 'finished' ? 'Finished. ' : ''}${need} your review.`
  }
  return end === 'finished' ? 'Finished checking your recipes.' : 'All your recipes are up to date.'
}
