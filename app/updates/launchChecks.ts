import type { TestBuild } from '@fendles/core/wire/testBuilds'
import type { UpdatesPort } from '../platform/updatesPort'
import type { DeviceFactName, DeviceStore } from '../preferences/deviceFacts'
import type { Restarter } from './createRestarter'
import type { TestChannel } from './createTestChannel'
import {
  type AutomaticReturnReason,
  automaticReturnReasonFromList,
  parsePrChannelNumber,
} from './testBuild'

/** An app that has shown itself for so long has started well. */
const LAUNCH_SETTLED_MS = 10_000
const LAUNCHES_BEFORE_RETURN = 2
/** How long each restart into the same update waits. After the last the update is left alone. */
const COLD_START_RETRY_DELAYS_MS = [0, 2000, 5000]

type Launch = {
  updates: UpdatesPort
  facts: DeviceStore
  channel: TestChannel
  listTestBuilds(): Promise<TestBuild[]>
}

/**
 * Leaves a test build that crashes at its start, was merged or no longer fits the installed app.
 * Gives the reason where it does. Every start calls it once.
 */
export async function runBootChecks(launch: Launch): Promise<AutomaticReturnReason | null> {
  const { updates, facts, channel, listTestBuilds } = launch
  const launches = readCount(facts, 'pref_testing_launch_counter') + 1
  facts.set('pref_testing_launch_counter', String(launches))
  const number = parsePrChannelNumber(updates.channel)
  if (number === null) return null
  const reason =
    launches >= LAUNCHES_BEFORE_RETURN
      ? 'crashed_at_start'
      : await listTestBuilds().then(
          (builds) => automaticReturnReasonFromList(builds.find((one) => one.number === number)),
          () => null,
        )
  return reason !== null && (await channel.backToMain()).ok ? reason : null
}

/** To be called once the app shows itself. */
export function markLaunchSettledAfterDelay(facts: DeviceStore): void {
  setTimeout(() => facts.set('pref_testing_launch_counter', '0'), LAUNCH_SETTLED_MS)
}

/** Restarts into an update that the last start left waiting, but not for ever. */
export async function applyColdStartUpdateIfPending(
  { updates, facts }: Pick<Launch, 'updates' | 'facts'>,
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
