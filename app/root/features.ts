import { detectAccountDeletion } from '../base/account/detectAccountDeletion'
import { reportTimezone } from '../base/dates/reportTimezone'
import { forgetMessages } from '../base/frame/appMessage'
import type { ClosingStep, UpkeepJob } from '../base/library/createPhoneRuntime'
import { finishEdits } from '../base/library/finishEdits'
import { endSavingArchives } from '../base/library/saveArchive'
import { tellDamaged } from '../base/library/tellDamaged'
import { tellRestored } from '../base/library/tellRestored'
import { tidyFiles } from '../base/library/tidyFiles'
import { whenDownloaded } from '../base/library/whenDownloaded'
import { storePersonRecord } from '../base/person/storePersonRecord'
import { enableOfflineStart } from '../base/platform/updates/offlineStart'
import { readMonthAhead } from '../features/calendar/readMonthAhead'
import { openWaitingShare, removeWaitingShares } from '../features/capture/intake/openWaitingShare'
import { recoverPickedFiles } from '../features/capture/intake/recoverPickedFiles'
import { followShareSheet } from '../features/capture/intake/share-sheet/followShareSheet'
import { removeSavedShares } from '../features/capture/intake/share-sheet/importSavedShares'
import { noticeAppLeft } from '../features/capture/saving/noticeAppLeft'
import { readPlacesAhead } from '../features/places/map/readPlacesAhead'
import { planReminders } from '../features/reminders/planReminders'
import { receiveNotifications } from '../features/reminders/receiveNotifications'
import { registerForPush } from '../features/reminders/registerForPush'
import { announceOffline } from '../features/sync/announceOffline'
import { reportFailingNotes } from '../features/sync/reportFailingNotes'
import { showFailedUploads } from '../features/sync/showFailedUploads'
import { showRefusalMessages } from '../features/sync/showRefusalMessages'
import { keepArticlesForOffline } from '../features/things/page/article/keepArticlesForOffline'
import { followTestBuild } from '../features/updates/appUpdates'
import { delayRestartWhileSending } from '../features/updates/delayRestartWhileSending'
import { updateWidget } from '../features/widget/updateWidget'
import { finishDeletingConversations } from '../parts/chat/conversations/deleteConversation'
import { sendQueuedQuestions } from '../parts/chat/conversations/sendQueuedQuestions'
import { finishDeletingFromPhoneCalendar } from '../parts/events/finishDeletingFromPhoneCalendar'
import { colourFendles } from '../parts/fendles/colourFendles'
import { reloadExtractedText } from '../parts/files/fileAddress'
import { keepPhoneCalendarSynced } from '../parts/phone-calendar/keepPhoneCalendarSynced'
import { forgetTimers, scheduleTimerAlarms } from '../parts/recipes/timers/scheduleTimerAlarms'
import { recordingPlayer } from '../parts/voice/player/recordingPlayer'
import { stopWhenDeleted } from '../parts/voice/player/stopWhenDeleted'
import { forgetWriting } from '../parts/writing/writingWork'
import { saveLastScreen } from './saveLastScreen'

// What features do in the background while a library is open, and how they clean up after it was closed. Features can't
// import each other, so their jobs are put together here.

export const upkeepJobs: UpkeepJob[] = [
  saveLastScreen,
  reportTimezone,
  detectAccountDeletion,
  storePersonRecord,
  sendQueuedQuestions,
  finishDeletingConversations,
  showRefusalMessages,
  showFailedUploads,
  reportFailingNotes,
  announceOffline,
  // Browsers only allow a few connections at once, so the app's files are cached after the library was downloaded.
  (client) => whenDownloaded(client, enableOfflineStart),
  finishEdits,
  noticeAppLeft,
  recoverPickedFiles,
  openWaitingShare,
  tellDamaged,
  tellRestored,
  tidyFiles,
  reloadExtractedText,
  keepArticlesForOffline,
  colourFendles,
  finishDeletingFromPhoneCalendar,
  readMonthAhead,
  keepPhoneCalendarSynced,
  planReminders,
  scheduleTimerAlarms,
  receiveNotifications,
  registerForPush,
  updateWidget,
  followShareSheet,
  delayRestartWhileSending,
  followTestBuild,
  stopWhenDeleted(recordingPlayer),
  readPlacesAhead,
]

export const closingSteps: ClosingStep[] = [
  recordingPlayer.stop,
  endSavingArchives,
  removeSavedShares,
  removeWaitingShares,
  forgetMessages,
  forgetWriting,
  forgetTimers,
]
