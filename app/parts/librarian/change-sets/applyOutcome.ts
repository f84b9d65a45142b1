import { ApiError } from '@fendles/app/base/api/ApiError'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import type { FailedAct, LibrarianAct } from '@fendles/core/wire/librarian'
import { count, numberWording } from '@fendles/core/wording/count'

export type ApplyOutcome = {
  /** "still_working": the server continues in the background. "error": the request failed or was refused. */
  kind: 'applied' | 'partial' | 'failed' | 'still_working' | 'error'
  applied: number
  /** Acts that weren't applied. Some may still be open. */
  failed: readonly FailedAct[]
  title: string
  body: string | null
}

const NOT_APPLIED =
  'Some of these no longer applied cleanly — they may have changed since they were proposed.'

export function progressOfActs(
  actions: readonly Pick<LibrarianAct, 'id' | 'status'>[],
  actionIds: readonly string[],
) {
  const chosen = actions.filter(({ id }) => actionIds.includes(id))
  const withStatus = (status: string) => chosen.filter((act) => act.status === status)
  return {
    applied: withStatus('applied').length,
    pending: withStatus('proposed').length,
    notApplied: chosen.filter(({ status }) => status !== 'applied').map(({ id }) => id),
  }
}

type ApplyResult = {
  applied: number
  /** How many of the chosen acts are still open. */
  pending: number
  notApplied: readonly string[]
  /** Why acts weren't applied, as far as the server has said. */
  reasons?: readonly FailedAct[]
  /** Why some acts were only partly applied. */
  partly?: readonly FailedAct[]
}

export function outcomeOfActs({
  applied,
  pending,
  notApplied,
  reasons = [],
  partly = [],
}: ApplyResult): ApplyOutcome {
  const messageOf = (id: string) => reasons.find(({ actionId }) => actionId === id)?.message
  const failed = notApplied.map((id) => ({ actionId: id, message: messageOf(id) ?? NOT_APPLIED }))
  const why = reasonsOf(failed)
  if (failed.length === 0) {
    const title = applied === 1 ? 'Change applied' : `${changes(applied)} applied`
    return { kind: 'applied', applied, failed, title, body: reasonsOf(partly) }
  }
  if (applied > 0) {
    const rest = pending > 0 ? ' Those are still here to review.' : ''
    const body = `${numberWording(failed.length)} couldn’t be applied. ${why}${rest}`
    return { kind: 'partial', applied, failed, title: `${changes(applied)} applied`, body }
  }
  const they = pending === 1 ? 'it’s' : 'they’re'
  const rest = pending > 0 ? ` — ${they} still here to review` : ''
  const body = `${why} Nothing was changed${rest}.`
  return { kind: 'failed', applied, failed, title: 'Couldn’t apply these', body }
}

export function outcomeWhileWorking(applied: number): ApplyOutcome {
  const body =
    'This is taking a while, but it’s running on the server — your fendles will catch up on their own.'
  return { kind: 'still_working', applied, failed: [], title: 'Still applying', body }
}

export function outcomeOfError(
  error: unknown,
  { applied, notApplied }: Pick<ApplyResult, 'applied' | 'notApplied'>,
): ApplyOutcome {
  const why = describeApplyError(error)
  const failed = notApplied.map((actionId) => ({ actionId, message: why }))
  if (applied === 0) {
    const message =
      error instanceof KeptPrivateError
        ? { title: why, body: null }
        : { title: 'Couldn’t apply', body: why }
    return { kind: 'error', applied, failed, ...message }
  }
  const body = `${asEnded(why)} ${changes(applied)} did land — the rest are still here to review.`
  return { kind: 'error', applied, failed, title: `${changes(applied)} applied`, body }
}

export function describeApplyError(error: unknown): string {
  const status = (error instanceof ApiError && error.status) || 0
  if (status === 404) {
    return 'These changes are no longer available — they may have been applied or dismissed already.'
  }
  if (status === 500) return SERVER_TROUBLE
  return failureWording(error, {
    offline:
      'Couldn’t reach the server. Your changes are still here — try again when you’re back online.',
    otherwise:
      status > 500
        ? SERVER_TROUBLE
        : 'Something went wrong. Your changes are still here — try again.',
  })
}

const SERVER_TROUBLE =
  'The server had trouble applying these. Nothing was lost — try again in a moment.'

export function reasonsOf(acts: readonly FailedAct[]): string | null {
  const reasons = new Set(acts.map(({ message }) => message.trim()).filter(Boolean))
  return [...reasons].map(asEnded).join(' ') || null
}

export type Applying = { applied: number; total: number }

export function applyingLabel({ applied, total }: Applying): string {
  if (total <= 1) return 'Applying…'
  if (applied === 0) return `Applying ${numberWording(total)}…`
  return `Applying ${numberWording(Math.min(applied, total))} of ${numberWording(total)}…`
}

const changes = (n: number) => count(n, 'change')
const asEnded = (text: string) => (/[.!?]$/.test(text) ? text : `${text}.`)
