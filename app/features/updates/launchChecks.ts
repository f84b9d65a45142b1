import type { TestBuild } from '@fendles/core/wire/testBuilds'
import type { PhoneFactName, PhoneFacts } from '../../base/platform/device-storage/createPhoneFacts'
import type { UpdatesPort } from '../../base/platform/updates/updatesPort'
import type { Restarter } from './createRestarter'
import type { TestChannel } from './createTestChannel'
import {
  type AutomaticReturnReason,
  automaticReturnNotice,
  automaticReturnReasonFromList,
  parsePrChannelNumber,
} from './testBuild'

/** A launch counts as successful this long after the first screen was rendered. */
const LAUNCH_SETTLED_MS = 10_000
/**
 * How long each launch waits before it restarts into a downloaded update. The fourth launch in a row doesn't restart,
 * to avoid an endless loop.
 */
const COLD_START_RETRY_DELAYS_MS = [0, 2000, 5000]

type Launch = { updates: UpdatesPort; facts: PhoneFacts; channel: TestChannel }

/**
 * Returns to the released app if the previous launch of a test build wasn't successful. Must be called at every launch.
 */
export async function countLaunch(launch: Launch): Promise<void> {
  const launches = readCount(launch.facts, 'pref_testing_launch_counter') + 1
  launch.facts.set('pref_testing_launch_counter', String(launches))
  // A successful launch resets the counter to 0. If this is the second launch since then, the first one crashed or was
  // closed early.
  if (launches >= 2) await leaveTestBuild(launch, 'crashed_at_start')
}

/**
 * Call this when the app has rendered its first screen. After `LAUNCH_SETTLED_MS`, the launch counts as successful,
 * unless the returned function is called before.
 */
export function markLaunchSettledAfterDelay(facts: PhoneFacts): () => void {
  const settling = setTimeout(() => markLaunchSettled(facts), LAUNCH_SETTLED_MS)
  return () => clearTimeout(settling)
}

/** Restarts the app without counting that as a crash. */
export async function restartOnPurpose({ updates, facts }: Omit<Launch, 'channel'>): Promise<void> {
  markLaunchSettled(facts)
  await updates.restart()
}

function markLaunchSettled(facts: PhoneFacts): void {
  facts.set('pref_testing_launch_counter', '0')
}

/**
 * Returns to the released app if the test build's pull request was closed, or the build doesn't fit the installed app
 * any more. Only call this while somebody is signed in, because the server requires that for the list of test builds.
 */
export async function checkTestBuild(
  launch: Launch,
  listTestBuilds: () => Promise<TestBuild[]>,
): Promise<void> {
  const running = parsePrChannelNumber(launch.updates.channel)
  if (running === null) return
  const builds = await listTestBuilds().catch(() => null)
  const reason =
    builds && automaticReturnReasonFromList(builds.find(({ number }) => number === running))
  if (reason) await leaveTestBuild(launch, reason)
}

async function leaveTestBuild(
  { updates, facts, channel }: Launch,
  reason: AutomaticReturnReason,
): Promise<void> {
  const number = parsePrChannelNumber(updates.channel)
  if (number === null) return
  facts.set('pref_testing_return_notice', automaticReturnNotice(number, reason))
  const { ok } = await channel.backToMain()
  if (!ok) facts.remove('pref_testing_return_notice')
}

/**
 * Why the app has left its test build. Stored, because a message before the restart would have disappeared
 * immediately.
 */
export function takeReturnNotice({ updates, facts }: Omit<Launch, 'channel'>): string | null {
  if (parsePrChannelNumber(updates.channel) !== null) return null
  const notice = facts.get('pref_testing_return_notice')
  if (notice !== null) facts.remove('pref_testing_return_notice')
  return notice
}

/** Restarts the app if an update has been downloaded but isn't running yet. */
export async function applyColdStartUpdateIfPending(
  { updates, facts }: Omit<Launch, 'channel'>,
  restarter: Restarter,
): Promise<void> {
  const tries = readCount(facts, 'pref_ota_reload_attempts')
  const delay = COLD_START_RETRY_DELAYS_MS[tries]
  const resetTries = () => facts.set('pref_ota_reload_attempts', '0')
  if (updates.getState().ready === null || delay === undefined) return resetTries()
  await new Promise((resolve) => setTimeout(resolve, delay))
  facts.set('pref_ota_reload_attempts', String(tries + 1))
  restarter.request(resetTries)
}

function readCount(facts: PhoneFacts, name: PhoneFactName): number {
  const count = Math.floor(Number(facts.get(name) ?? 0))
  return Number.isFinite(count) ? Math.max(0, count) : 0
}
