import type { RestoreOnServer } from '@fendles/client/writes/fendles/putFendleBack'
import { PUT_BACK_CONFLICT_WORDS } from '@fendles/core/fendles/fendlePutBack'
import { ApiError } from '../api/ApiError'
import { api } from '../api/api'
import { restoreConflictCode } from '../api/restoreConflict'

export const restoreOnServer: RestoreOnServer = async (fendleId, body) => {
  try {
    await api.restoreFendle(fendleId, body)
  } catch (error) {
    throw new Error(wordsFor(error), { cause: error })
  }
}

function wordsFor(error: unknown): string {
  const conflict = restoreConflictCode(error)
  if (conflict) return PUT_BACK_CONFLICT_WORDS[conflict]
  if (error instanceof ApiError && error.kind === 'network') {
    return 'Couldn’t reach the server — try again when you’re online.'
  }
  return 'The server did not put it back.'
}
