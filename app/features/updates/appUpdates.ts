import { AppState, Platform } from 'react-native'
import { api } from '../../base/api/api'
import { showMessage } from '../../base/frame/appMessage'
import type { UpkeepJob } from '../../base/library/createPhoneRuntime'
import { phoneClientIfOpen } from '../../base/library/phoneClient'
import { phoneFacts } from '../../base/platform/device-storage/phoneFacts'
import {
  isUpdateRestartHeld,
  subscribeUpdateRestartHold,
} from '../../base/platform/updates/restartHold'
import { updates } from '../../base/platform/updates/updates'
import type { UpdatesPort } from '../../base/platform/updates/updatesPort'
import { createRestarter } from './createRestarter'
import { createTestChannel, type TestChannel } from './createTestChannel'
import { createUpdateWatch, type UpdateWatch } from './createUpdateWatch'
import {
  applyColdStartUpdateIfPending,
  checkTestBuild,
  countLaunch,
  markLaunchSettledAfterDelay,
  restartOnPurpose,
  takeReturnNotice,
} from './launchChecks'

export type AppUpdates = {
  watch: UpdateWatch
  channel: TestChannel
  madeAt: number | null
  /**
   * Call this when the app has rendered its first screen. A few seconds later, the launch counts as successful, unless
   * the returned function is called before.
   */
  markShown(): () => void
  checkTestBuild(): void
}

/** Null if the app's code can't be updated: in browsers, in development and in builds without an update server. */
export const appUpdates: AppUpdates | null = updates && startAppUpdates(updates)

/** Runs when a library has been opened, because the list of test builds requires a signed-in person. */
export const followTestBuild: UpkeepJob = () => {
  appUpdates?.checkTestBuild()
  return () => {}
}

function startAppUpdates(port: UpdatesPort): AppUpdates {
  const phone = { updates: port, facts: phoneFacts }
  const restarter = createRestarter(() => restartOnPurpose(phone), {
    isBusy: isUpdateRestartHeld,
    subscribe: subscribeUpdateRestartHold,
  })
  const channel = createTestChannel({
    ...phone,
    restarter,
    sendChanges: async () => phoneClientIfOpen()?.flush(),
  })
  const launch = { ...phone, channel }
  void applyColdStartUpdateIfPending(launch, restarter)
  void countLaunch(launch)

  const watch = createUpdateWatch(port, restarter, isUpdateRestartHeld)
  AppState.addEventListener('change', (state) => {
    if (state === 'active') watch.returned()
    else watch.left()
  })
  return {
    watch,
    channel,
    madeAt: port.madeAt,
    markShown() {
      const notice = takeReturnNotice(launch)
      if (notice !== null) showMessage({ kind: 'receipt', text: notice })
      return markLaunchSettledAfterDelay(phoneFacts)
    },
    checkTestBuild: () => void checkTestBuild(launch, listTestBuilds),
  }
}

export function listTestBuilds() {
  const platform = Platform.OS === 'android' ? 'android' : 'ios'
  return api.testBuilds(updates?.runtimeVersion ?? '', platform)
}
