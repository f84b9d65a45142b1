import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createRestarter } from './createRestarter'
import { createTestChannel } from './createTestChannel'
import {
  applyColdStartUpdateIfPending,
  markLaunchSettledAfterDelay,
  runBootChecks,
} from './launchChecks'
import { testFacts, testUpdates } from './testUpdates'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const FREE = { isBusy: () => false, subscribe: () => () => {} }

function launch(channelName: string, facts = testFacts()) {
  const service = testUpdates(channelName)
  const restarter = createRestarter(service.port.restart, FREE)
  const channel = createTestChannel({
    updates: service.port,
    restarter,
    facts,
    sendChanges: async () => void service.calls.push('send'),
  })
  return { ...service, facts, restarter, channel }
}

describe('a test build', () => {
  const build = {
    number: 57,
    title: 'Faster start',
    author: 'Ana',
    updatedAt: '',
    compatible: true,
  }

  it.each([
    { name: 'runs on', listed: [build], reason: null },
    { name: 'was merged', listed: [{ ...build, number: 58 }], reason: 'pr_closed' },
    {
      name: 'no longer fits',
      listed: [{ ...build, compatible: false }],
      reason: 'no_fitting_update',
    },
  ])('$name', async ({ listed, reason }) => {
    const { port, server, facts, channel, calls } = launch('pr-57')
    server.offers = 'main'
    const checks = { updates: port, facts, channel, listTestBuilds: async () => listed }
    expect(await runBootChecks(checks)).toBe(reason)
    expect(calls.at(-1)).toBe(reason === null ? undefined : 'restart')
  })

  it('is left when its last start ended within seconds', async () => {
    const { port, server, facts, channel } = launch('pr-57')
    server.offers = 'main'
    const offline = async () => Promise.reject(new Error('offline'))
    const start = () => runBootChecks({ updates: port, facts, channel, listTestBuilds: offline })
    expect(await start()).toBeNull()
    markLaunchSettledAfterDelay(facts)
    await vi.advanceTimersByTimeAsync(10_000)
    expect(await start()).toBeNull()
    expect(await start()).toBe('crashed_at_start')
  })

  it('is switched to and left again', async () => {
    const { server, facts, channel, calls } = launch('main')
    expect(await channel.switchToPullRequest(build)).toEqual({ ok: false, reason: 'failed' })
    expect(calls).toEqual(['send', 'follow pr-57', 'check', 'follow main'])
    server.isReachable = false
    expect(await channel.switchToPullRequest(build)).toEqual({ ok: false, reason: 'offline' })
    expect(facts.get('pref_testing_pr_label')).toBeNull()

    server.isReachable = true
    server.offers = 'of 57'
    expect(await channel.switchToPullRequest(build)).toEqual({ ok: true })
    const next = launch('pr-57', facts)
    expect(next.channel.running()).toEqual({ kind: 'pr', number: 57, title: 'Faster start' })
    next.server.offers = 'main'
    await next.channel.backToMain()
    expect(next.calls).toEqual(['send', 'follow null', 'check', 'download', 'restart'])
    expect(next.channel.running()).toEqual({ kind: 'pr', number: 57, title: null })
  })
})

it('restarts into a waiting update three times, and then leaves it alone', async () => {
  const facts = testFacts()
  const start = async (waitMs: number) => {
    const { port, set, restarter, calls } = launch('main', facts)
    set({ ready: 'b' })
    void applyColdStartUpdateIfPending({ updates: port, facts }, restarter)
    await vi.advanceTimersByTimeAsync(waitMs)
    return calls.includes('restart')
  }
  expect(await start(0)).toBe(true)
  expect(await start(1999)).toBe(false)
  expect(await start(2000)).toBe(true)
  expect(await start(5000)).toBe(true)
  expect(await start(MINUTE)).toBe(false)
  expect(await start(0)).toBe(true)
})

const MINUTE = 60_000
