import { ApiError } from '@fendles/app/base/api/ApiError'
import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { RefileResult } from '@fendles/core/wire/refile'
import { aiOff } from '@fendles/core/wording/aiOff'
import { count } from '@fendles/core/wording/count'

/** The progress of filing several notes that aren't on any fendle. */
export type FilingRun = {
  phase: 'idle' | 'running' | 'done'
  total: number
  answered: number
  filed: number
  /** How many of the filed notes went to the Inbox because no other fendle fitted. */
  toInbox: number
  alreadyFiled: number
  /** Why each of the remaining notes wasn't filed, by note id. */
  leftBehind: ReadonlyMap<string, string>
  /** Why the run ended early. */
  stoppedBy: string | null
}

export const idleRun: FilingRun = {
  phase: 'idle',
  total: 0,
  answered: 0,
  filed: 0,
  toInbox: 0,
  alreadyFiled: 0,
  leftBehind: new Map(),
  stoppedBy: null,
}

export function addResults(run: FilingRun, results: readonly RefileResult[]): FilingRun {
  const filed = results.filter(({ outcome }) => outcome === 'filed')
  const left = results.flatMap(({ itemId, outcome, reason }) =>
    reason === null || FILED.includes(outcome) ? [] : [[itemId, reason] as const],
  )
  return {
    ...run,
    answered: run.answered + results.length,
    filed: run.filed + filed.length,
    toInbox: run.toInbox + filed.filter(isInInbox).length,
    alreadyFiled:
      run.alreadyFiled + results.filter(({ outcome }) => outcome === 'already_filed').length,
    leftBehind: new Map([...run.leftBehind, ...left]),
  }
}

const FILED = ['filed', 'already_filed']

function isInInbox({ fendleName }: RefileResult): boolean {
  return fendleName !== null && isInboxFendle({ parentId: null, name: fendleName })
}

export function stopReason(error: unknown): string {
  if (isAiConsentRequired(error)) return aiOff.line
  if (!(error instanceof ApiError)) return 'something went wrong'
  const { kind, status } = error
  if (kind === 'network') return 'the app couldn’t reach the server'
  if (kind === 'parse') return 'the server sent back something the app couldn’t read'
  if (status === null) return 'the server refused it'
  if (status === 401 || status === 403) return 'the app is not signed in'
  if (status === 429) return 'the app has asked for this too many times — try again later'
  return status < 500 ? `the server refused it (${status})` : 'the server had a problem'
}

export function filingLine(run: FilingRun): string | null {
  const { phase, total, answered, filed, alreadyFiled, leftBehind, stoppedBy } = run
  if (phase === 'idle') return null
  if (phase === 'running') return `Filing ${answered} of ${total}…`
  if (stoppedBy !== null) return `Filed ${filed} so far. The rest stopped: ${stoppedBy}`
  const left = leftBehind.size
  const sentences = [
    filed > 0 && `Filed ${count(filed, 'note')}.`,
    inboxSentence(run),
    left > 0 && (left === 1 ? '1 is still loose.' : `${left} are still loose.`),
  ].filter(Boolean)
  if (sentences.length > 0) return sentences.join(' ')
  if (alreadyFiled > 0)
    return alreadyFiled === 1
      ? 'That one was already on a fendle.'
      : 'They were already on a fendle.'
  return total === 1 ? 'Couldn’t file that one.' : 'Couldn’t file any of them.'
}

function inboxSentence({ filed, toInbox }: FilingRun): string | null {
  if (toInbox === 0) return null
  if (toInbox < filed) return `${toInbox} of those went to Inbox — nothing else fit.`
  return filed === 1
    ? 'It went to Inbox — nothing else fit.'
    : 'They all went to Inbox — nothing else fit.'
}
