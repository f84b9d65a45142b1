import type { CostEstimate, OlderNotesRun, OlderNotesSummary } from '@fendles/core/wire/olderNotes'
import { count, numberWording } from '@fendles/core/wording/count'
import { OLDER_NOTES_WORDING, STOP_REASON_LINES } from './olderNotesWording'

export type Fact = { key: string; label: string; value: string }

type OlderNotesView =
  | { kind: 'idle'; lastRun: Fact[] | null; lastLine: string | null; button: string }
  | { kind: 'confirm'; runId: string; facts: Fact[] }
  | { kind: 'sampling' }
  | { kind: 'running'; facts: Fact[] }

export function olderNotesView(run: OlderNotesRun | null): OlderNotesView {
  const summary = run?.summary
  if (!run || !summary) {
    return { kind: 'idle', lastRun: null, lastLine: null, button: OLDER_NOTES_WORDING.start }
  }
  const { phase } = summary
  if (run.finishedAt !== null || phase === 'done' || phase === 'stopped') {
    const lastLine = lastLineOf(run.status, summary)
    const lastRun = progressFacts(summary)
    return { kind: 'idle', lastRun, lastLine, button: OLDER_NOTES_WORDING.startAgain }
  }
  if (run.status === 'awaiting_confirmation' || phase === 'awaiting_confirmation') {
    return { kind: 'confirm', runId: run.id, facts: estimateFacts(summary) }
  }
  if (phase === 'sampling') return { kind: 'sampling' }
  return { kind: 'running', facts: progressFacts(summary) }
}

export function shouldFollowRun({ kind }: OlderNotesView): boolean {
  return kind !== 'idle'
}

function lastLineOf(status: string, { stopReason }: OlderNotesSummary): string {
  if (stopReason !== null) return STOP_REASON_LINES[stopReason]
  return status === 'failed' ? 'The last run failed.' : 'The last run finished.'
}

function estimateFacts({ estimate, creditsRemaining }: OlderNotesSummary): Fact[] {
  const credits = creditsRemaining === null ? 'not known' : numberWording(creditsRemaining)
  return [
    ...(estimate ? costFacts(estimate) : []),
    { key: 'credits', label: 'Credits left', value: credits },
  ]
}

function costFacts(estimate: CostEstimate): Fact[] {
  const { sampleSize, sampleCostUsd, remaining, ceilingUsd } = estimate
  return [
    {
      key: 'sample',
      label: 'Sample',
      value: `${count(sampleSize, 'note')} · ${usd(sampleCostUsd)}`,
    },
    { key: 'left', label: 'Left', value: `${count(remaining, 'note')} · ${costOfRest(estimate)}` },
    { key: 'ceiling', label: 'Limit per run', value: usd(ceilingUsd) },
  ]
}

function costOfRest({ projectedRemainingUsd, unknownReason }: CostEstimate): string {
  if (projectedRemainingUsd !== null) return `about ${usd(projectedRemainingUsd)} more`
  return unknownReason === 'pricing_unknown'
    ? 'cost not known: the model has no price'
    : 'cost not known: the sample spent nothing to go by'
}

function progressFacts(summary: OlderNotesSummary): Fact[] {
  const { eligibleAtStart, processed, understood, storedMedia, postsGone, failedItems } = summary
  const done = numberWording(processed)
  const all = eligibleAtStart > 0 ? `${done} of ${numberWording(eligibleAtStart)}` : done
  const spent = usd(summary.spentUsd)
  return [
    { key: 'done', label: 'Notes', value: all },
    { key: 'read', label: 'Read', value: count(understood, 'note') },
    { key: 'kept', label: 'Pictures and videos kept', value: numberWording(storedMedia) },
    ...(postsGone > 0
      ? [{ key: 'gone', label: 'Posts gone', value: numberWording(postsGone) }]
      : []),
    ...(failedItems > 0
      ? [{ key: 'failed', label: 'Failed', value: numberWording(failedItems) }]
      : []),
    { key: 'spent', label: 'Spent', value: summary.spendKnown ? spent : `at least ${spent}` },
  ]
}

function usd(amount: number): string {
  if (!(amount > 0) || amount === Number.POSITIVE_INFINITY) return '$0.00'
  return amount < 0.01 ? 'under $0.01' : `$${amount.toFixed(2)}`
}
