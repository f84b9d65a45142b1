import { type OlderNotesRun, olderNotesRunSchema } from '@fendles/core/wire/olderNotes'
import { expect, test } from 'vitest'
import { olderNotesView } from './olderNotesView'

const sample = { sampleSize: 1, sampleCostUsd: 0.004, remaining: 2995, ceilingUsd: 5 }

/** In a run, the server reads the links in older notes. Missing numbers count as 0. */
function run(summary: object, rest: Partial<OlderNotesRun> = {}): OlderNotesRun {
  return olderNotesRunSchema.parse({ id: 'run', status: '', finishedAt: null, summary, ...rest })
}

/** The screen's content in one line. */
function screenText(latest: OlderNotesRun | null): string {
  const view = olderNotesView(latest)
  const facts = view.kind === 'idle' ? view.lastRun : 'facts' in view ? view.facts : null
  const lines = facts?.map(({ label, value }) => `${label}: ${value}`) ?? []
  const last = view.kind === 'idle' ? [view.button, view.lastLine] : []
  return [view.kind, ...last, ...lines].filter((part) => part !== null).join(' | ')
}

const nothing = 'Notes: 0 | Read: 0 notes | Pictures and videos kept: 0'

test.each<[string, OlderNotesRun | null, string]>([
  ['there hasn’t been a run yet', null, 'idle | Start with a few notes'],
  ['the phase of the run is unknown', run({ phase: 'dreaming' }), 'idle | Start with a few notes'],
  ['the run is reading the first few notes', run({ phase: 'sampling' }), 'sampling'],
  [
    'the run is waiting for confirmation, and the cost is known',
    run({
      phase: 'awaiting_confirmation',
      creditsRemaining: 12,
      estimate: { ...sample, projectedRemainingUsd: 1234.5 },
    }),
    'confirm | Sample: 1 note · under $0.01 | Left: 2,995 notes · about $1234.50 more | Limit per run: $5.00 | Credits left: 12',
  ],
  [
    'only the status says that the run is waiting, and the cost is unknown',
    run(
      {
        phase: 'running',
        estimate: { ...sample, projectedRemainingUsd: null, unknownReason: 'pricing_unknown' },
      },
      { status: 'awaiting_confirmation' },
    ),
    'confirm | Sample: 1 note · under $0.01 | Left: 2,995 notes · cost not known: the model has no price | Limit per run: $5.00 | Credits left: not known',
  ],
  [
    'the run is halfway through the notes',
    run({
      phase: 'running',
      eligibleAtStart: 40,
      processed: 20,
      understood: 1,
      failedItems: 2,
      spentUsd: 12.5,
    }),
    'running | Notes: 20 of 40 | Read: 1 note | Pictures and videos kept: 0 | Failed: 2 | Spent: at least $12.50',
  ],
  [
    'the run has ended, whatever its phase says',
    run(
      { phase: 'awaiting_confirmation', spendKnown: true },
      { finishedAt: '2026-05-01', status: 'failed' },
    ),
    `idle | Run it again | The last run failed. | ${nothing} | Spent: $0.00`,
  ],
  [
    'the run has reached its limit',
    run({ phase: 'stopped', stopReason: 'batch_cap', spendKnown: true, spentUsd: -1 }),
    `idle | Run it again | Stopped at its limit for one run. Run it again for the rest. | ${nothing} | Spent: $0.00`,
  ],
])('shows the right facts if %s', (_case, latest, line) => {
  expect(screenText(latest)).toBe(line)
})
