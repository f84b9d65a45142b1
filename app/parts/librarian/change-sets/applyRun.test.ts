import { ApiError } from '@fendles/app/base/api/ApiError'
import { NO_FACTS } from '@fendles/core/librarian/describeAct'
import type { AgentRun } from '@fendles/core/wire/agentRuns'
import type { ActStatus, ChangeSetDetail } from '@fendles/core/wire/librarian'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { type ApplyPorts, runChangeSetApply } from './applyRun'

const detailOf = (...statuses: ActStatus[]): ChangeSetDetail => ({
  changeSet: { id: 'set', source: 'fill', title: null, status: 'open', shape: null, accepted: [] },
  actions: statuses.map((status, index) => ({
    id: `${index}`,
    opType: 'move_item',
    summary: '',
    facts: NO_FACTS,
    rationale: null,
    payload: null,
    status,
    targetItemId: null,
    targetCategoryId: null,
  })),
})

const settled = (statuses: ActStatus[], failed: { actionId: string; message: string }[] = []) => ({
  status: 'settled' as const,
  ...detailOf(...statuses),
  appliedCount: 0,
  failed,
  partly: [],
})

const offline = new ApiError('', 'network', null)
const refusal = (status: number, message?: string) =>
  new ApiError('', 'http', status, message === undefined ? undefined : { message })

function server(ports: Partial<ApplyPorts>) {
  const apply = vi.fn(ports.apply)
  return {
    apply,
    run: (actionIds = ['0', '1']) =>
      runChangeSetApply(
        {
          readChangeSet: () => Promise.reject(offline),
          readRun: () => Promise.reject(offline),
          onProgress: () => {},
          ...ports,
          apply,
        },
        actionIds,
      ),
  }
}

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

const moved = { actionId: '1', message: 'This note has been moved in the meantime.' }

test.each([
  ['all', settled(['applied', 'applied', 'proposed']), 'applied', '2 changes applied', null],
  [
    'some',
    settled(['applied', 'proposed'], [moved]),
    'partial',
    '1 change applied',
    '1 couldn’t be applied. This note has been moved in the meantime. Those are still here to review.',
  ],
  [
    'none',
    settled(['proposed', 'proposed'], [moved, { ...moved, actionId: '0' }]),
    'failed',
    'Couldn’t apply these',
    'This note has been moved in the meantime. Nothing was changed — they’re still here to review.',
  ],
])('reports that %s of the chosen acts were applied', async (_, answer, kind, title, body) => {
  const { run } = server({ apply: async () => answer })
  expect(await run()).toMatchObject({ kind, title, body })
})

test.each([
  ['the network is down', offline, 3, /^Couldn’t reach the server/],
  ['the server has a problem', refusal(503), 3, /^The server had trouble/],
  ['the change set is gone', refusal(404), 1, /no longer available/],
  ['the server refuses and says why', refusal(409, 'Not now.'), 1, /^Not now\.$/],
])('explains that nothing was applied because %s', async (_, error, calls, body) => {
  const { apply, run } = server({ apply: () => Promise.reject(error) })
  const outcome = run()
  await vi.runAllTimersAsync()
  expect(await outcome).toMatchObject({
    kind: 'error',
    title: 'Couldn’t apply',
    body: expect.stringMatching(body),
  })
  expect(apply).toHaveBeenCalledTimes(calls)
})

test('reads the change set if the response was lost', async () => {
  const { apply, run } = server({
    apply: () => Promise.reject(offline),
    readChangeSet: async () => detailOf('applied', 'applied'),
  })
  expect(await run()).toMatchObject({ kind: 'applied', applied: 2 })
  expect(apply).toHaveBeenCalledOnce()
})

/** A run that reports progress for `newsFor` minutes and ends after `endsAfter` minutes. */
function longRun({ newsFor, endsAfter }: { newsFor: number; endsAfter: number }) {
  const start = Date.now()
  return async (): Promise<AgentRun> => {
    const minutes = (Date.now() - start) / 60_000
    const heartbeatAt = `${Math.floor(Math.min(minutes, newsFor) * 2)}`
    return {
      id: 'run',
      kind: '',
      trigger: '',
      status: 'succeeded',
      startedAt: '',
      summary: { applied: 1, heartbeatAt },
      finishedAt: minutes >= endsAfter ? '2026' : null,
    }
  }
}

test.each([
  ['follows a run to its end', { newsFor: 15, endsAfter: 15 }, 'applied', 15],
  [
    'stops following a run that reports no more progress',
    { newsFor: 5, endsAfter: 60 },
    'still_working',
    6,
  ],
  ['follows a run for at most twenty minutes', { newsFor: 60, endsAfter: 60 }, 'still_working', 20],
])('%s', async (_, reported, kind, minutes) => {
  const start = Date.now()
  const { run } = server({
    apply: async () => ({ status: 'running', runId: 'run' }),
    readChangeSet: async () => detailOf('applied', 'applied'),
    readRun: longRun(reported),
  })
  const outcome = run()
  await vi.runAllTimersAsync()
  expect((await outcome).kind).toBe(kind)
  expect((Date.now() - start) / 60_000).toBeCloseTo(minutes, 0)
})
