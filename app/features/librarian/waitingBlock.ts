import { count, numberWording } from '@fendles/core/wording/count'
import {
  readState,
  type SourceState,
  sourceNotice,
  type WaitingSources,
} from '../../parts/librarian/suggestions/waitingSources'

type Waiting = {
  count: number
  merges: readonly unknown[]
  deletes: readonly unknown[]
  fendles: readonly unknown[]
  sources: WaitingSources
}

type WaitingBlock = {
  headline: string
  /** What is waiting, and what couldn't be checked. */
  detail: string
  hasAny: boolean
  canRetry: boolean
}

export function waitingBlock({ sources, ...waiting }: Waiting): WaitingBlock {
  const hasAny = waiting.count > 0
  const state = readState(sources)
  const notice = state === 'pending' ? null : sourceNotice(sources)
  const soFar = state === 'ok' ? '' : ', so far'
  return {
    headline: hasAny ? `${numberWording(waiting.count)} to decide${soFar}` : NONE[state],
    detail: hasAny
      ? [`${countsWording(waiting)}.`, notice].filter(Boolean).join(' ')
      : whyUnknown(sources),
    hasAny,
    canRetry: state === 'failed',
  }
}

const NONE: Record<SourceState, string> = {
  ok: 'Nothing to decide',
  pending: 'Checking…',
  failed: 'Couldn’t check what’s waiting.',
}

function whyUnknown({ isOffline, syncTrouble }: WaitingSources): string {
  return isOffline ? 'You’re offline.' : (syncTrouble ?? '')
}

/** For example "2 merges, 1 new fendle, 9 other changes". */
function countsWording({ count: all, merges, deletes, fendles }: Omit<Waiting, 'sources'>): string {
  const others = all - merges.length - deletes.length - fendles.length
  const kinds = [
    merges.length > 0 && count(merges.length, 'merge'),
    deletes.length > 0 && count(deletes.length, 'deletion'),
    fendles.length > 0 && count(fendles.length, 'new fendle'),
  ].filter(Boolean)
  const change = kinds.length > 0 ? 'other change' : 'change'
  return [...kinds, others > 0 && count(others, change)].filter(Boolean).join(', ')
}
