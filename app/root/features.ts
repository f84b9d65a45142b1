import { noticeDeletion } from '../account/noticeDeletion'
import { noticeAppLeft } from '../capture/saving/noticeAppLeft'
import { reportTimezone } from '../dates/reportTimezone'
import { colourFendles } from '../fendles/colourFendles'
import { askForReadWords } from '../files/fileAddress'
import { forgetMessages } from '../frame/appMessage'
import { followShareSheet } from '../intake/share-sheet/followShareSheet'
import { removeSavedShares } from '../intake/share-sheet/takeInSavedShares'
import type { ClosingStep, UpkeepJob } from '../library/createPhoneRuntime'
import { tellDamaged } from '../library/tellDamaged'
import { tidyFiles } from '../library/tidyFiles'
import { keepAiConsent } from '../person/aiConsent'
import { recordingPlayer } from '../recordings/recordingPlayer'
import { stopWhenDeleted } from '../recordings/stopWhenDeleted'
import { planReminders } from '../reminders/planReminders'
import { receiveNotifications } from '../reminders/receiveNotifications'
import { registerForPush } from '../reminders/registerForPush'
import { reportHeldNotes } from '../sync/reportHeldNotes'
import { tellFailedFiles } from '../sync/tellFailedFiles'
import { tellRefusals } from '../sync/tellRefusals'
import { followTestBuild } from '../updates/appUpdates'
import { holdWhileSending } from '../updates/holdWhileSending'
import { keepWidget } from '../widget/keepWidget'
import { keepAppForOffline } from './keepAppForOffline'

// What each feature does while a library is open, and what it forgets when one closes. Features
// never import each other for this: they are named here alone.

export const upkeepJobs: UpkeepJob[] = [
  reportTimezone,
  noticeDeletion,
  keepAiConsent,
  tellRefusals,
  tellFailedFiles,
  reportHeldNotes,
  keepAppForOffline,
  noticeAppLeft,
  tellDamaged,
  tidyFiles,
  askForReadWords,
  colourFendles,
  planReminders,
  receiveNotifications,
  registerForPush,
  keepWidget,
  followShareSheet,
  holdWhileSending,
  followTestBuild,
  stopWhenDeleted(recordingPlayer),
]

export const closingSteps: ClosingStep[] = [recordingPlayer.stop, removeSavedShares, forgetMessages]
