import { AppState, Platform } from 'react-native'
import { api } from '../api/api'
import { showMessage } from '../frame/appMessage'
import { phoneClientIfOpen } from '../library/phoneClient'
import { updates } from '../platform/updates'
import type { UpdatesPort } from '../platform/updatesPort'
import { deviceStore } from '../preferences/deviceStore'
import { createRestarter } from './createRestarter'
import { createTestChannel, type TestChannel } from './createTestChannel'
import { createUpdateWatch, type UpdateWatch } from './createUpdateWatch'
import {
  applyColdStartUpdateIfPending,
  markLaunchSettledAfterDelay,
  runBootChecks,
} from './launchChecks'
import { isUpdateRestartHeld, subscribeUpdateRestartHold } from './restartHold'
import { automaticReturnNotice, parsePrChannelNumber } from './testBuild'

type AppUpdates = { watch: UpdateWatch; channel: TestChannel; madeAt: number | null }

/** Null where the app's code can't be updated: in browsers, and without an address for updates. */
export const appUpdates: AppUpdates | null = updates && follow(updates)

function follow(port: UpdatesPort): AppUpdates {
  const restarter = createRestarter(port.restart, {
    isBusy: isUpdateRestartHeld,
    subscribe: subscribeUpdateRestartHold,
  })
  const channel = createTestChannel({
    updates: port,
    restarter,
    facts: deviceStore,
    sendChanges: async () => phoneClientIfOpen()?.flush(),
  })
  const launch = { updates: port, facts: deviceStore, channel, listTestBuilds }
  void applyColdStartUpdateIfPending(launch, restarter)
  void runBootChecks(launch).then((reason) => {
    const number = parsePrChannelNumber(port.channel)
    if (reason === null || number === null) return
    showMessage({ kind: 'receipt', text: automaticReturnNotice(number, reason) })
  })
  markLaunchSettledAfterDelay(deviceStore)

  const watch = createUpdateWatch(port, restarter, isUpdateRestartHeld)
  AppState.addEventListener('change', (state) => {
    if (state === 'active') watch.returned()
    else watch.left()
  })
  return { watch, channel, madeAt: port.madeAt }
}

/** Those that run on this kind of phone. */
export function listTestBuilds() {
  const platform = Platform.OS === 'android' ? 'android' : 'ios'
  return api.testBuilds(updates?.runtimeVersion ?? '', platform)
}
