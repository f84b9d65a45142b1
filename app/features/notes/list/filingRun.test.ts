import { ApiError } from '@fendles/app/base/api/ApiError'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import type { RefileResult } from '@fendles/core/wire/refile'
import { expect, test } from 'vitest'
import { addResults, filingLine, idleRun, stopReason } from './filingRun'

const filed = (fendleName: string): RefileResult => ({
  itemId: idFrom<NoteId>(fendleName),
  outcome: 'filed',
  fendleName,
  reason: null,
})
const alreadyFiled: RefileResult = { ...filed('Trips'), outcome: 'already_filed' }
const loose: RefileResult = {
  itemId: idFrom('loose'),
  outcome: 'not_filed',
  fendleName: null,
  reason: 'It could not be filed yet.',
}

test.each<[string, RefileResult[]]>([
  ['Filed 1 note.', [filed('Trips')]],
  ['Filed 1 note. It went to Inbox — nothing else fit.', [filed('Inbox')]],
  ['Filed 2 notes. They all went to Inbox — nothing else fit.', [filed('Inbox'), filed('Inbox')]],
  [
    'Filed 2 notes. 1 of those went to Inbox — nothing else fit. 1 is still loose.',
    [filed('Trips'), filed('Inbox'), loose],
  ],
  ['That one was already on a fendle.', [alreadyFiled]],
  ['Couldn’t file any of them.', []],
])('sums up a finished run: “%s”', (line, results) => {
  const run = addResults({ ...idleRun, phase: 'done', total: 2 }, results)
  expect(filingLine(run)).toBe(line)
})

test('shows the progress, and what was filed before the run stopped', () => {
  const begun = addResults({ ...idleRun, phase: 'running', total: 12 }, [
    filed('Trips'),
    alreadyFiled,
  ])
  expect(filingLine(begun)).toBe('Filing 2 of 12…')
  const stoppedBy = stopReason(new ApiError('Too many', 'http', 429))
  expect(filingLine({ ...begun, phase: 'done', stoppedBy })).toBe(
    'Filed 1 so far. The rest stopped: the app has asked for this too many times — try again later',
  )
})

test('says why filing was refused', () => {
  const refusal = new ApiError('No', 'http', 403, { error: 'ai_consent_required' })
  expect([stopReason(refusal), stopReason(new ApiError('No', 'http', 403))]).toEqual([
    'AI processing is off',
    'the app is not signed in',
  ])
})
