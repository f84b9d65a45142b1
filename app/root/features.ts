import { noticeAppLeft } from '../capture/saving/noticeAppLeft'
import { reportTimezone } from '../dates/reportTimezone'
import { colourFendles } from '../fendles/colourFendles'
import type { ClosingStep, UpkeepJob } from '../library/createPhoneRuntime'
import { keepAiConsent } from '../person/aiConsent'
import { planReminders } from '../reminders/planReminders'
import { receiveNotifications } from '../reminders/receiveNotifications'
import { registerForPush } from '../reminders/registerForPush'
import { reportHeldNotes } from '../sync/reportHeldNotes'
import { tellRefusals } from '../sync/tellRefusals'
import { keepAppForOffline } from './keepAppForOffline'

// What each feature does while a library is open, and what it forgets when one closes. Features
// never import each other for this: they are named here alone.

export const upkeepJobs: UpkeepJob[] = [
  reportTimezone,
  keepAiConsent,
  tellRefusals,
  reportHeldNotes,
  keepAppForOffline,
  noticeAppLeft,
  colourFendles,
  planReminders,
  receiveNotifications,
  registerForPush,
]

export const closingSteps: ClosingStep[] = []
