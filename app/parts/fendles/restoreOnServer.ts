import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import type { RestoreOnServer } from '@fendles/client/writes/fendles/putFendleBack'
import { PUT_BACK_CONFLICT_WORDING } from '@fendles/core/fendles/fendlePutBack'
import { ApiError } from '../../base/api/ApiError'
import { api } from '../../base/api/api'
import { restoreConflictCode } from '../../base/api/restoreConflict'

export const restoreOnServer: RestoreOnServer = async (fendleId, body) => {
  try {
    await api.restoreFendle(fendleId, body)
  } catch (error) {
    const conflict = restoreConflictCode(error)
    if (conflict) throw new FendleRuleError(PUT_BACK_CONFLICT_WORDING[conflict])
    throw new Error(wordingFor(error), { cause: error })
  }
}

function wordingFor(error: unknown): string {
  if (error instanceof ApiError && error.kind === 'network') {
    return 'Couldn’t reach the server — try again when you’re online.'
  }
  return 'The server did not put it back.'
}
