import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createRestarter } from './createRestarter'
import { createTestChannel } from './createTestChannel'
import {
  applyColdStartUpdateIfPending,
  checkTestBuild,
  countLaunch,
  markLaunchSettledAfterDelay,
  restartOnPurpose,
  takeReturnNotice,
} from './launchChecks'
import { testFacts, testUpdates } from './testUpdates'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const FREE = { isBusy: () => false, subscribe: () => () => {} }

function launch(channelName: string, facts = testFacts()) {
  const service = testUpdates(channelName)
  const restart = () => restartOnPurpose({ updates: service.port, facts })
  const restarter = createRestarter(restart, FREE)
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

  /** The notice that is shown after the next restart. */
  const noticeAfter = ({ facts }: ReturnType<typeof launch>) =>
    takeReturnNotice({ updates: launch('main').port, facts })

  it.each([
    { name: 'stays in use while it is listed', listed: [build], notice: null },
    {
      name: 'is no longer used once it is merged',
      listed: [{ ...build, number: 58 }],
      notice: '#57 was merged — back on main.',
    },
    {
      name: 'is no longer used if it doesn’t fit the installed app',
      listed: [{ ...build, compatible: false }],
      notice: '#57 needs a new build — back on main.',
    },
  ])('$name', async ({ listed, notice }) => {
    const start = launch('pr-57')
    start.server.offers = 'main'
    await checkTestBuild({ ...start, updates: start.port }, async () => listed)
    expect(start.calls.at(-1)).toBe(notice === null ? undefined : 'restart')
    expect(takeReturnNotice({ ...start, updates: start.port })).toBeNull()
    expect(noticeAfter(start)).toBe(notice)
    expect(noticeAfter(start)).toBeNull()
  })

  it('is no longer used if its last launch ended within seconds', async () => {
    const facts = testFacts()
    const start = async (canLeave = true) => {
      const next = launch('pr-57', facts)
      if (canLeave) next.server.offers = 'main'
      await countLaunch({ ...next, updates: next.port })
      return { ...next, isLeft: next.calls.includes('restart') }
    }
    expect((await start()).isLeft).toBe(false)
    markLaunchSettledAfterDelay(facts)
    await vi.advanceTimersByTimeAsync(10_000)
    const restarting = await start()
    // A restart by the app itself doesn't count as a crash.
    restarting.restarter.request()
    expect((await start()).isLeft).toBe(false)
    expect(noticeAfter(await start(false))).toBeNull()
    expect(noticeAfter(await start())).toBe("#57 didn't start — back on main.")
  })

  it('can be switched to once the server offers it, and left again', async () => {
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
    // The test build keeps running until the restart.
    expect(next.channel.running()).toEqual({ kind: 'pr', number: 57, title: null })
  })
})

it('each restart into a downloaded update waits longer than the one before, and the fourth is skipped', async () => {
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
