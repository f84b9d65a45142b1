import type { PersonId } from '@fendles/core/ids/recordId'
import { appBuildText } from '@fendles/core/wire/appBuild'
import { Platform } from 'react-native'
import { auth, signOut, startAuth } from '../base/account/auth'
import { deviceToken } from '../base/account/deviceToken'
import { setAppBuild, setTokenSource } from '../base/api/authHeaders'
import { API_URL } from '../base/config/buildConfig'
import { lastScreen } from '../base/frame/lastScreen'
import { startPhoneRuntime } from '../base/library/phoneRuntime'
import { queryClient } from '../base/library/queryClient'
import { refetchOnReturn } from '../base/library/refetchOnReturn'
import { alarms } from '../base/platform/alarms'
import { buildNumber } from '../base/platform/appBuild'
import { backgroundTasks } from '../base/platform/backgroundTask'
import { widget } from '../base/platform/widget'
import { crashReports } from '../base/reports/crashReports'
import { usageEvents } from '../base/reports/usageEvents'
import { removeReminders } from '../features/reminders/planReminders'
import { READ_UNSEEN_TASK, readUnseen } from '../parts/phone-calendar/readUnseen'
import { removeTimerAlarms } from '../parts/recipes/timers/ringTimers'
import { tellTimer } from '../parts/recipes/timers/tellTimer'
import { closingSteps, upkeepJobs } from './features'

export const phoneRuntime = startPhoneRuntime({ jobs: upkeepJobs, closingSteps, signOut })
refetchOnReturn()
phoneRuntime.subscribe(endLastScreen)
setAppBuild(appBuildText(Platform.OS, buildNumber))
// Also in a window whose library is open in another one.
alarms.onRing(tellTimer)
// The phone may start the app just for this.
backgroundTasks?.define(READ_UNSEEN_TASK, () => startApp().then(readUnseen))

let starting: Promise<void> | null = null

/** Finds out who is signed in, and opens their library. Resolves once the first is known. */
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

/** An open library takes its place once it is drawn (`keepLastScreen`); all else has to be seen now. */
function endLastScreen(): void {
  const state = phoneRuntime.getState()
  const isQuiet = state.kind === 'open' || (state.kind === 'opening' && !state.isUpdating)
  if (!isQuiet) lastScreen.makeWay()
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
  // The library first: what one person wrote must not be sent with the next one's token.
  void phoneRuntime.start(person)
  setTokenSource(person === null ? null : auth)
  void deviceToken?.keepFor(person)
  // Also of a library that couldn't open any more.
  if (person === null) {
    removeReminders()
    widget?.clear()
  }
  // Not when a library closes: it may open again under screens that would then miss every new answer.
  queryClient.clear()
  crashReports.identify(person)
  usageEvents.identify(person)
}
