import type { PersonId } from '@fendles/core/ids/recordId'
import { appBuildText } from '@fendles/core/wire/appBuild'
import { Platform } from 'react-native'
import { auth, finishInterruptedSignOut, signOut, startAuth } from '../base/account/auth'
import { deviceToken } from '../base/account/deviceToken'
import { setAppBuild, setTokenSource } from '../base/api/authHeaders'
import { API_URL } from '../base/config/buildConfig'
import { lastScreen } from '../base/frame/lastScreen'
import { startPhoneRuntime } from '../base/library/phoneRuntime'
import { queryClient } from '../base/library/queryClient'
import { refetchOnReturn } from '../base/library/refetchOnReturn'
import { backgroundTasks } from '../base/platform/background/backgroundTask'
import { alarms } from '../base/platform/notifications/alarms'
import { buildNumber } from '../base/platform/updates/appBuild'
import { widget } from '../base/platform/widget/widget'
import { crashReports } from '../base/reports/crashReports'
import { usageEvents } from '../base/reports/usageEvents'
import { readHomeAhead } from '../features/home/readHomeAhead'
import { removeReminders } from '../features/reminders/planReminders'
import { offerReload } from '../features/updates/offerReload'
import {
  CALENDAR_READ_TASK,
  readCalendarInBackground,
} from '../parts/phone-calendar/readCalendarInBackground'
import { removeTimerAlarms } from '../parts/recipes/timers/scheduleTimerAlarms'
import { showTimerMessage } from '../parts/recipes/timers/showTimerMessage'
import { closingSteps, upkeepJobs } from './features'

export const phoneRuntime = startPhoneRuntime({
  jobs: upkeepJobs,
  closingSteps,
  finishSignOut: finishInterruptedSignOut,
  signOut,
  emailAddress: () => auth.getPerson()?.emailAddress ?? null,
})
refetchOnReturn()
offerReload()
phoneRuntime.subscribe(endLastScreen)
phoneRuntime.subscribe(readFirstNotes)
setAppBuild(appBuildText(Platform.OS, buildNumber))
// Timers also have to ring in a window that can't open the library because another window has it open.
alarms.onRing(showTimerMessage)
// Defined at startup, because the phone may launch the app in the background just to run this task.
backgroundTasks?.define(CALENDAR_READ_TASK, () => startApp().then(readCalendarInBackground))

let starting: Promise<void> | null = null

/** Resolves as soon as it is known who is signed in. */
export function startApp(): Promise<void> {
  starting ??= startAuth(API_URL)
    .then(() => {
      followSignIn()
      auth.subscribe(followSignIn)
      auth.subscribeDeleted(phoneRuntime.tellAccountDeleted)
    })
    .catch((error) => crashReports.capture(error, { where: 'reading the stored sign-in' }))
  return starting
}

/**
 * Hides the startup snapshot of Home if the app has something else to show, such as an error. Once
 * a library is open, `saveLastScreen` hides the snapshot after the first page has rendered.
 */
function endLastScreen(): void {
  const state = phoneRuntime.getState()
  // Now rather than after the sign-out, because the page may close before that.
  if (state.kind === 'signing_out') lastScreen.forget()
  const mayStay = state.kind === 'open' || (state.kind === 'opening' && !state.isUpdating)
  if (!mayStay) lastScreen.hide()
}

function readFirstNotes(): void {
  const state = phoneRuntime.getState()
  if (state.kind === 'open') readHomeAhead(state.client)
}

/** Undefined until the sign-in is known. */
let lastPerson: PersonId | null | undefined

function followSignIn(): void {
  const person = auth.getPerson()?.id ?? null
  const isOther = lastPerson !== undefined && person !== lastPerson
  lastPerson = person
  if (person === null || isOther) {
    removeTimerAlarms()
    lastScreen.forget()
  }
  // Switch the library first, so that one person's changes are never sent with another person's token.
  void phoneRuntime.start(person)
  setTokenSource(person === null ? null : auth)
  void deviceToken?.keepFor(person)
  // Needed in addition to the cleanup when a library closes, because the library may have failed to open.
  if (person === null) {
    removeReminders()
    widget?.clear()
  }
  // Don't also clear this cache whenever a library reopens. Screens that stay open would get no new
  // results.
  queryClient.clear()
  crashReports.identify(person)
  usageEvents.identify(person)
}
