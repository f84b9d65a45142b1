import type { FlushOutcome } from '@fendles/app/base/library/phoneSessionDeps'
import { count } from '@fendles/core/wording/count'

const RETRIED_AUTOMATICALLY: readonly FlushOutcome[] = ['offline', 'no_answer', 'failed']

export function unsentChangesQuestion(unsent: number, outcome: FlushOutcome) {
  const changes = count(unsent, 'change')
  const [have, them] = unsent === 1 ? ['has', 'it'] : ['have', 'them']
  const advice = RETRIED_AUTOMATICALLY.includes(outcome)
    ? `Try again later if you want ${them} in it.`
    : `“Sync” in Settings says what keeps ${them} here.`
  return {
    title: `Export without ${changes}?`,
    message: `${changes} on this device ${have} not reached the server, so the export would lack ${them}. ${advice}`,
    goOn: 'Export anyway',
  }
}
