import { SIGNED_OUT_CODE, SYNC_OFF_CODE } from '@fendles/core/wire/syncToken'
import { SyncTokenError, TOKEN_WRONG_PERSON } from './syncTokens'

export type SyncProblem = {
  kind: 'sync_off' | 'refused' | 'unreachable' | 'server'
  detail: string
}

export function problemOf(failure: unknown): SyncProblem {
  const detail = failure instanceof Error ? failure.message : String(failure)
  return { kind: kindOf(failure), detail }
}

function kindOf(failure: unknown): SyncProblem['kind'] {
  if (!(failure instanceof SyncTokenError)) return 'unreachable'
  const { code, status } = failure
  if (code === SYNC_OFF_CODE) return 'sync_off'
  if (code === TOKEN_WRONG_PERSON || code === SIGNED_OUT_CODE) return 'refused'
  return status === null ? 'unreachable' : 'server'
}
