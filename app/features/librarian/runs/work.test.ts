import { ApiError } from '@fendles/app/base/api/ApiError'
import type { AgentRun } from '@fendles/core/wire/agentRuns'
import { expect, test, vi } from 'vitest'
import { passWording, passWork } from './passWork'
import { rebuildWork } from './rebuildWork'
import { startFailure } from './startFailure'

vi.mock('@fendles/app/base/config/buildConfig', () => ({ API_URL: '' }))

const NOW = Date.parse('2026-03-05T12:00:00Z')
const minutesAgo = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString()

const run = (kind: string, minutes: number | null, summary = {}, id = kind): AgentRun => ({
  id,
  kind,
  trigger: 'person',
  status: 'any',
  summary,
  startedAt: minutesAgo((minutes ?? 0) + 1),
  finishedAt: minutes === null ? null : minutesAgo(minutes),
})

const FACTS = {
  isStarting: false,
  failure: null,
  isOffline: false,
  isAiOff: false,
  now: NOW,
  nightsOn: true,
  openShapeIds: ['open'],
}
const DIGEST = { digest: 'Moved 2.' }
const refusal = (status: number, body?: object) =>
  startFailure(new ApiError('refused', 'http', status, body), NOW)

/**
 * The row's text with its button: "+" if it is enabled, "-" if it is disabled, "…" while a run is
 * in progress, or "[Review open]" if it opens the plan with the id "open".
 */
function formatWork({ detail, action }: ReturnType<typeof passWork>): string {
  if (action.kind === 'open') return `${detail} [${action.label} ${action.changeSetId}]`
  if (action.kind === 'working') return `… ${detail}${action.fraction ? ` ${action.fraction}` : ''}`
  return `${action.disabled ? '-' : '+'} ${detail}`
}

test.each([
  [
    'no run has started yet',
    [],
    {},
    '+ goes through your library now instead of waiting for tonight',
  ],
  [
    'no run has started yet, and none starts at night',
    [],
    { nightsOn: false },
    '+ goes through your library now — nothing starts on its own',
  ],
  ['the last run ended hours ago', [run('caretaker', 180, DIGEST)], {}, '+ last ran 3 hr ago'],
  ['a run has just ended', [run('caretaker', 1, DIGEST)], {}, '+ finished just now'],
  [
    'a run has just ended and found nothing',
    [run('caretaker', 1, { ...DIGEST, foundNothing: true })],
    {},
    '+ finished just now — nothing new needed doing',
  ],
  [
    'a run has just ended without a summary',
    [run('caretaker', 1, { digest: '' })],
    {},
    '+ couldn’t finish — tap run to try again',
  ],
  [
    'a run is in progress, although AI has been turned off since',
    [run('caretaker', null)],
    { isAiOff: true },
    '… going through your library — this can take a few minutes',
  ],
  [
    'a run has been in progress for a long time',
    [{ ...run('caretaker', null), startedAt: minutesAgo(4) }],
    {},
    '… still working — check back in a bit',
  ],
  ['AI is off', [run('caretaker', 180, DIGEST)], { isAiOff: true }, '- AI processing is off'],
  [
    'the device is offline',
    [run('caretaker', 180, DIGEST)],
    { isOffline: true },
    '- last ran 3 hr ago',
  ],
  [
    'the server has no model',
    [],
    { failure: refusal(503) },
    '- no AI model is configured on this server',
  ],
  [
    'the person has started too many runs',
    [],
    { failure: refusal(429, { retryAfterSeconds: 1800 }) },
    '- run a few times already — ready again in 30 minutes',
  ],
  [
    'the limit on starting runs has just ended',
    [],
    { failure: refusal(429, { retryAfterSeconds: -1 }) },
    '+ run a few times already — try again',
  ],
  [
    'the server didn’t answer',
    [],
    { failure: startFailure(new ApiError('', 'network', null), NOW) },
    '+ couldn’t start — try again in a moment',
  ],
])('describes going through the library when %s', (_case, runs, facts, expected) => {
  expect(formatWork(passWork({ ...FACTS, ...facts, runs }))).toBe(expected)
})

const apply = (id: string, applied: number) =>
  run('change_set_apply', 3, { changeSetId: id, applied })
const undo = (id: string, undone: number) => run('change_set_undo', 2, { changeSetId: id, undone })
const planned = (id: string, minutes = 10) =>
  run('rebuild', minutes, { ...DIGEST, changeSetId: id })
const IDLE = '+ plans new fendles for all your notes — nothing moves until you say so'

test.each([
  ['nothing was planned yet', [], {}, IDLE],
  [
    'planning is in progress',
    [run('rebuild', null, { phase: ' planning', stepsDone: 2, stepsTotal: 5 })],
    {},
    '… Planning the fendles 0.4',
  ],
  [
    'notes are being compared',
    [run('rebuild', null, { stepsDone: 3, stepsTotal: 4, edgesDone: 4, edgesTotal: 10 })],
    {},
    '… Comparing notes, 4 of 10 0.85',
  ],
  [
    'an old plan is waiting and AI is off',
    [planned('open', 90_000)],
    { isAiOff: true },
    'a new shape is ready to review [Review open]',
  ],
  [
    'the plan has been applied',
    [apply('used', 5), planned('used')],
    {},
    'the new shape is in place [What changed used]',
  ],
  [
    'a part of the plan has been applied',
    [apply('open', 5), planned('open')],
    {},
    'the new shape is in place [What changed open]',
  ],
  [
    'the plan was undone',
    [undo('used', 5), apply('used', 5), planned('used')],
    {},
    '+ the new shape was put back',
  ],
  [
    'none of the plan’s changes could be undone',
    [undo('used', 0), apply('used', 5), planned('used')],
    {},
    'the new shape is in place [What changed used]',
  ],
  ['the plan was dismissed', [planned('aside')], {}, IDLE],
  [
    'planning has just failed',
    [run('rebuild', 5)],
    {},
    '+ couldn’t finish — tap rebuild to try again',
  ],
  ['planning failed days ago', [run('rebuild', 5000)], {}, IDLE],
  [
    'there are too few notes',
    [],
    { failure: refusal(400, { error: 'library_too_small' }) },
    '- there are too few notes to shape yet',
  ],
])('describes planning new fendles when %s', (_case, runs, facts, expected) => {
  expect(formatWork(rebuildWork({ ...FACTS, ...facts, runs }))).toBe(expected)
})

test.each([
  ['already_running', 409, { error: 'already_running' }],
  ['ai_off', 403, { error: 'ai_consent_required' }],
  ['balance_low', 503, { error: 'balance_low' }],
  ['not_started', 500, 'A proxy’s page'],
])('gives “%s” as the reason if starting a run fails with status %i', (kind, status, body) => {
  expect(startFailure(new ApiError('', 'http', status, body), NOW).kind).toBe(kind)
})

test('adds that the last run stopped early if its summary doesn’t mention it', () => {
  const wording = (digest: string) =>
    passWording(run('caretaker', 1, { digest, truncated: 'spend' }))
  expect(wording('Moved 2. Stopped early.')).toBe('Moved 2. Stopped early.')
  expect(wording('Moved 2.')).toBe(
    'Moved 2. It ran out of room before it could look at everything.',
  )
})
