import type { TestBuild } from '@fendles/core/wire/testBuilds'
import type { DeviceFactName, DeviceStore } from '../../base/platform/deviceFacts'
import type { UpdatesPort } from '../../base/platform/updatesPort'
import type { Restarter } from './createRestarter'
import type { TestChannel } from './createTestChannel'
import {
  type AutomaticReturnReason,
  automaticReturnNotice,
  automaticReturnReasonFromList,
  parsePrChannelNumber,
} from './testBuild'

/** An app that has shown itself for so long has started well. */
const LAUNCH_SETTLED_MS = 10_000
const LAUNCHES_BEFORE_RETURN = 2
/** How long each restart into the same update waits. After the last the update is left alone. */
const COLD_START_RETRY_DELAYS_MS = [0, 2000, 5000]

type Launch = { updates: UpdatesPort; facts: DeviceStore; channel: TestChannel }

/** Leaves a test build that crashed at its last start. Every start calls it once. */
export async function countLaunch(launch: Launch): Promise<void> {
  const launches = readCount(launch.facts, 'pref_testing_launch_counter') + 1
  launch.facts.set('pref_testing_launch_counter', String(launches))
  if (launches >= LAUNCHES_BEFORE_RETURN) await leaveTestBuild(launch, 'crashed_at_start')
}

/** To be called once the app shows itself. Gives the way to stop waiting. */
export function markLaunchSettledAfterDelay(facts: DeviceStore): () => void {
  const settling = setTimeout(() => markLaunchSettled(facts), LAUNCH_SETTLED_MS)
  return () => clearTimeout(settling)
}

/** Restarts. The next start must not take it for a crash, however early it comes. */
export async function restartOnPurpose({ updates, facts }: Omit<Launch, 'channel'>): Promise<void> {
  markLaunchSettled(facts)
  await updates.restart()
}

function markLaunchSettled(facts: DeviceStore): void {
  facts.set('pref_testing_launch_counter', '0')
}

/**
 * Leaves a test build that was merged or no longer fits the installed app. Only signed-in people may
 * see the list.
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

/** Why the last start left its test build. Its restart would have taken a message away at once. */
export function takeReturnNotice({ updates, facts }: Omit<Launch, 'channel'>): string | null {
  if (parsePrChannelNumber(updates.channel) !== null) return null
  const notice = facts.get('pref_testing_return_notice')
  if (notice !== null) facts.remove('pref_testing_return_notice')
  return notice
}

/** Restarts into an update that the last start left waiting, but not for ever. */
export async function applyColdStartUpdateIfPending(
  { updates, facts }: Omit<Launch, 'channel'>,
  restarter: Restarter,
): Promise<void> {
  const tries = readCount(facts, 'pref_ota_reload_attempts')
  const delay = COLD_START_RETRY_DELAYS_MS[tries]
  const startAnew = () => facts.set('pref_ota_reload_attempts', '0')
  if (updates.getState().ready === null || delay === undefined) return startAnew()
  await new Promise((resolve) => setTimeout(resolve, delay))
  facts.set('pref_ota_reload_attempts', String(tries + 1))
  restarter.request(startAnew)
}

function readCount(facts: DeviceStore, name: DeviceFactName): number {
  const count = Math.floor(Number(facts.get(name) ?? 0))
  return Number.isFinite(count) ? Math.max(0, count) : 0
}
