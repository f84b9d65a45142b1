import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { RESTORE_CONFLICT_WORDING } from '@fendles/core/fendles/fendleRestoreConflict'
import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import type { RestoreFendleBody } from '@fendles/core/wire/restoreFendle'
import { ApiError } from '../../base/api/ApiError'
import { api } from '../../base/api/api'
import { restoreConflictCode } from '../../base/api/restoreConflict'
import { confirmWhoSees } from '../../base/frame/confirmWhoSees'
import { KeptPrivateError } from '../../base/frame/KeptPrivateError'

/** Restores a deleted fendle. Asks for confirmation first if people who aren't in `told` would gain access. */
export async function restoreOnServer(
  fendleId: FendleId,
  body: RestoreFendleBody,
  told: readonly AccountId[],
): Promise<{ isUnshared: boolean }> {
  try {
    const send = (allTold: readonly AccountId[]) => api.restoreFendle(fendleId, body, allTold)
    return await confirmWhoSees({ send, confirm: 'Restore', told })
  } catch (error) {
    if (error instanceof KeptPrivateError) throw error
    const conflict = restoreConflictCode(error)
    if (conflict) throw new FendleRuleError(RESTORE_CONFLICT_WORDING[conflict])
    throw new Error(wordingFor(error), { cause: error })
  }
}

function wordingFor(error: unknown): string {
  if (error instanceof ApiError && error.kind === 'network') {
    return 'Couldn’t reach the server — try again when you’re online.'
  }
  return 'The server did not put it back.'
}
