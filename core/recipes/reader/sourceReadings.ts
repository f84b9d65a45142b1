import { z } from 'zod'
import type { NoteId, ThingId } from '../../ids/recordId'
import { parsedJson } from '../../values/parsedJson'
import { type ReadingAnswer, type ReadingJob, readingAnswerSchema } from '../../wire/recipes'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { RecipeNetwork } from '../service/recipeNetwork'
import type { RecipeStore } from './recipeStore'

// The latest request to read a recipe's source, and its answer. Both are stored on this device, so that they are still
// there if the screen was closed in the meantime.

const requestId = z.string()

const sourceReadingSchema = z.union([
  /**
   * "request_unknown": it isn't known whether the request reached the server. If the person tries again, the same id is
   * sent, so that the server doesn't read twice.
   */
  z.object({ status: z.enum(['reading', 'request_unknown']), requestId }),
  z.intersection(readingAnswerSchema, z.object({ requestId })),
])

type SourceReading = z.infer<typeof sourceReadingSchema>

/**
 * Requests that are currently running. If the app was closed during a request, the answer never
 * arrives, so `sourceReading` returns "request_unknown".
 */
const underWay = new Set<string>()

export async function sourceReading(
  store: RecipeStore,
  recipeId: ThingId,
): Promise<SourceReading | null> {
  const stored = await store.getLocal(['source-reading', recipeId])
  const reading = sourceReadingSchema.safeParse(parsedJson(stored)).data ?? null
  if (reading?.status !== 'reading' || underWay.has(reading.requestId)) return reading
  return { status: 'request_unknown', requestId: reading.requestId }
}

export async function startSourceJob(
  store: RecipeStore,
  recipeId: ThingId,
  {
    requestId,
    itemId,
    network,
  }: { requestId: string; itemId: NoteId; network: Pick<RecipeNetwork, 'readSource'> },
): Promise<ReadingAnswer> {
  const key = ['source-reading', recipeId] as const
  const begun = JSON.stringify({ status: 'reading', requestId })
  // If a newer request has started in the meantime, its state must not be overwritten.
  const saveReading = (reading: SourceReading) =>
    store.replaceLocal(key, { expected: begun, next: JSON.stringify(reading) })
  underWay.add(requestId)
  try {
    await store.setLocal(key, begun)
    const answer = await network.readSource(recipeId, { itemId, idempotencyKey: requestId })
    await saveReading({ ...answer, requestId })
    return answer
  } catch (error) {
    await saveReading({ status: 'request_unknown', requestId })
    throw error
  } finally {
    underWay.delete(requestId)
  }
}

export function refreshSourceJob(
  store: RecipeStore,
  recipeId: ThingId,
  { jobId, network }: { jobId: string; network: Pick<RecipeNetwork, 'sourceJob'> },
): Promise<ReadingJob> {
  return updateSourceJob(store, recipeId, { jobId, call: () => network.sourceJob(recipeId, jobId) })
}

export function cancelSourceJob(
  store: RecipeStore,
  recipeId: ThingId,
  { jobId, network }: { jobId: string; network: Pick<RecipeNetwork, 'cancelSourceJob'> },
): Promise<ReadingJob> {
  const call = () => network.cancelSourceJob(recipeId, jobId)
  return updateSourceJob(store, recipeId, { jobId, call })
}

async function updateSourceJob(
  store: RecipeStore,
  recipeId: ThingId,
  { jobId, call }: { jobId: string; call: () => Promise<ReadingJob> },
): Promise<ReadingJob> {
  const key = ['source-reading', recipeId] as const
  const stored = await store.getLocal(key)
  const reading = sourceReadingSchema.safeParse(parsedJson(stored)).data
  if (!reading) throw new RecipeRuleError('Open the source reading again.')
  if (!('jobId' in reading) || reading.jobId !== jobId) {
    throw new RecipeRuleError('A newer source reading is already selected.')
  }
  const job = await call()
  if (job.jobId !== jobId) {
    throw new RecipeRuleError('The source reading returned a different job.')
  }
  const next = JSON.stringify({ ...job, requestId: reading.requestId })
  await store.replaceLocal(key, { expected: stored, next })
  return job
}
