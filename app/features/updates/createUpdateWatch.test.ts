import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import {
  holdUpdateRestart,
  isUpdateRestartHeld,
  subscribeUpdateRestartHold,
} from '../../base/platform/updates/restartHold'
import { createRestarter } from './createRestarter'
import { createUpdateWatch } from './createUpdateWatch'
import { testUpdates } from './testUpdates'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const MINUTE = 60_000
/** When the person returns to the app, it waits this long before it checks for updates. */
const CHECK_DELAY = 2000

function startWatch() {
  const service = testUpdates()
  const restarter = createRestarter(service.port.restart, {
    isBusy: isUpdateRestartHeld,
    subscribe: subscribeUpdateRestartHold,
  })
  const watch = createUpdateWatch(service.port, restarter, isUpdateRestartHeld)
  return { ...service, watch }
}

async function awayFor(watch: ReturnType<typeof startWatch>['watch'], ms: number) {
  watch.left()
  await vi.advanceTimersByTimeAsync(ms)
  watch.returned()
}

it('downloads an update, offers it, and restarts once all recordings are over', async () => {
  const { watch, server, calls } = startWatch()
  server.offers = 'b'
  await awayFor(watch, MINUTE)
  expect(watch.getNews()).toBe('none')
  await vi.advanceTimersByTimeAsync(CHECK_DELAY + 1)
  expect(calls).toEqual(['check', 'check', 'download'])
  expect(watch.getNews()).toBe('ready')

  const endRecording = holdUpdateRestart()
  const endOtherRecording = holdUpdateRestart()
  watch.apply()
  endRecording()
  expect(watch.getNews()).toBe('after_save')
  endOtherRecording()
  expect(watch.getNews()).toBe('restarting')
  expect(calls.at(-1)).toBe('restart')
})

it('doesn’t offer a dismissed update again, but offers the next one', async () => {
  const { watch, set, calls } = startWatch()
  set({ ready: 'b' })
  const release = holdUpdateRestart()
  watch.apply()
  watch.dismiss()
  release()
  expect(watch.getNews()).toBe('none')
  expect(calls).not.toContain('restart')
  set({ ready: 'c' })
  expect(watch.getNews()).toBe('ready')
})

it('retries a failed download once, and starts over for another update or when the person returns', async () => {
  const { watch, server, set, calls } = startWatch()
  const downloads = () => calls.filter((call) => call === 'download').length
  server.isReachable = false
  set({ available: 'b' })
  await vi.advanceTimersByTimeAsync(29_000)
  expect(downloads()).toBe(1)
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  expect(downloads()).toBe(2)
  set({ available: 'c' })
  await vi.advanceTimersByTimeAsync(10 * MINUTE)
  expect(downloads()).toBe(4)

  Object.assign(server, { isReachable: true, offers: 'c' })
  await awayFor(watch, MINUTE)
  await vi.advanceTimersByTimeAsync(CHECK_DELAY + 1)
  expect(watch.getNews()).toBe('ready')
})

it.each([
  ['restarts if the person returns after ten minutes', 10 * MINUTE, true],
  ['doesn’t restart if the person returns after less than ten minutes', 10 * MINUTE - 1, false],
])('%s', async (_, away, restarts) => {
  const { watch, set, calls } = startWatch()
  set({ ready: 'b' })
  await awayFor(watch, away)
  expect(calls.includes('restart')).toBe(restarts)
})

it.each([
  ['doesn’t check for updates again within a minute', MINUTE - 1, 1],
  ['checks for updates again after a minute', MINUTE, 2],
])('%s', async (_, sinceLastCheck, checks) => {
  const { watch, calls } = startWatch()
  await awayFor(watch, sinceLastCheck - CHECK_DELAY)
  await vi.advanceTimersByTimeAsync(CHECK_DELAY)
  expect(calls.filter((call) => call === 'check')).toHaveLength(checks)
})
