import { appBuildText } from '@fendles/core/wire/appBuild'
import { Platform } from 'react-native'
import { auth, signOut, startAuth } from '../account/auth'
import { deviceToken } from '../account/deviceToken'
import { setAppBuild, setTokenSource } from '../api/authHeaders'
import { API_URL } from '../config/buildConfig'
import { startPhoneRuntime } from '../library/phoneRuntime'
import { queryClient } from '../library/queryClient'
import { refetchOnReturn } from '../library/refetchOnReturn'
import { buildNumber } from '../platform/appBuild'
import { widget } from '../platform/widget'
import { removeReminders } from '../reminders/planReminders'
import { crashReports } from '../reports/crashReports'
import { usageEvents } from '../reports/usageEvents'
import { closingSteps, upkeepJobs } from './features'

export const phoneRuntime = startPhoneRuntime({ jobs: upkeepJobs, closingSteps, signOut })
refetchOnReturn()
setAppBuild(appBuildText(Platform.OS, buildNumber))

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

function followSignIn(): void {
  const person = auth.getPerson()?.id ?? null
  // The library first: what one person wrote must not be sent with the next one's token.
  void phoneRuntime.start(person)
  setTokenSource(person === null ? null : auth.getToken)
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
