import { ProviderUnavailableError } from '../ai/ai'
import type { Worker } from './jobs'
import { nextTurn } from './nextTurn'

/** These retries take about a day. Notes that are still unanswered then are read again when they change. */
const MAX_RETRIES = 30

/**
 * Runs all readers, one after the other. If the AI provider is unavailable, the job fails at the end and is retried.
 * Readers remember which questions have been answered.
 */
export function retryUnanswered(...readers: Worker[]): Worker {
  return async (job, stopped) => {
    let unavailable: ProviderUnavailableError | null = null
    for (const read of readers) {
      // Lets waiting requests run first, because each reader goes through the whole note.
      await nextTurn()
      try {
        await read(job, stopped)
      } catch (error) {
        if (!(error instanceof ProviderUnavailableError)) throw error
        unavailable = error
      }
    }
    if (unavailable && job.tries < MAX_RETRIES) throw unavailable
  }
}
