/**
 * Exports that the app and the server don't use yet, by the reason why they stay. Files of which nothing is used say so
 * in their first line. `unusedCode.test.ts` fails if something is missing, or used by now.
 */
export const UNUSED_CODE: Record<string, string[]> = {
  'Yjs imports these by another name (see metro.config.js)': [
    'app/base/platform/phoneCrypto.ts getRandomValues',
    'app/base/platform/phoneCrypto.ts subtle',
  ],
  'For tests, benchmarks and developer pages': [
    'client/reads/fendles/filings.ts allNoteFendleIdsRead',
    'client/schema/libraryFile.ts schemaFingerprint',
    'core/note-text/reader.ts clearCodecMemory',
    'core/note-text/reader.ts parserMemory',
    'design/colour/colourText.ts PRESS_DARKEN',
    'design/colour/colourText.ts darken',
    'design/hero/heroStore.ts forgetHeroes',
    'design/pigments.ts PIGMENTS',
  ],

  // Rules that are finished, but that no screen and no part of the server calls yet.

  'Rearranging the bottom bar and the lists': [
    'core/layouts/barLayout.ts destinationsNotInBar',
    'core/layouts/barLayout.ts readBarLayout',
    'core/layouts/barLayout.ts storedBarLayout',
  ],
  'Refusing versions of the app that are too old': [
    'client/sync/tokenClaims.ts isBuildTooOldForSharing',
    'core/wire/appBuild.ts buildMeetsFendleMinimum',
    'core/wire/appBuild.ts buildMeetsMinimum',
    'core/wire/appBuild.ts formatAppBuild',
    'core/wire/appBuild.ts parseAppBuild',
    'core/wire/appBuild.ts parseAppCode',
    'core/wire/appBuild.ts parseMinimumBuilds',
    'core/wire/sharingStatus.ts readSharingStatus',
  ],
  'Saving and filing notes in other ways than the screens do': [
    'client/reads/fendles/fendleMoves.ts readNoteFendleMoveStatus',
    'client/writes/notes/confirmNoteFendles.ts skipNoteConfirm',
    'client/writes/notes/fileNotes.ts unarchiveNotesTo',
    'client/writes/notes/makeNote.ts captureNote',
    'client/writes/notes/noteFilings.ts removeNoteFromFendle',
  ],
  'Reading and storing facts about the library and this device': [
    'app/base/platform/position/position.ts getCachedCoords',
    'client/database/completeness.ts alwaysComplete',
    'client/reads/activityLog.ts readRecentActivity',
    'client/reads/fendles/fendleCounts.ts childFendleCountsRead',
    'client/schema/libraryFile.ts legacyDatabaseFileName',
    'core/schema/pairId.ts splitPairId',
  ],
  'Undoing a new task, and why a tick was refused': [
    'client/writes/checklists/typedTask.ts undoAddTask',
  ],
  'Tasks: their lines in notes, repeats and menus': [
    'core/tasks/checklists/boxLine.ts isTaskBoxAt',
    'core/tasks/checklists/boxLine.ts isTickedLine',
    'core/tasks/checklists/checklistRecord.ts checklistRecordOf',
    'core/tasks/checklists/checklistRecord.ts packChecklistRecord',
    'core/tasks/checklists/checklistRecord.ts unpackChecklistRecord',
    'core/tasks/holdMenu.ts holdMenuItems',
    'core/tasks/taskOrigin.ts isHiddenFromLists',
    'core/tasks/taskRepeat.ts recurrenceRuleSchema',
    'core/tasks/taskRepeat.ts repairRecurrence',
    'core/tasks/tickPlan.ts changesOf',
  ],
  'Days and events': [
    'core/dates/dayKeys.ts addDays',
    'core/events/eventTimes.ts eventTimesFromStated',
    'core/events/readPeriods.ts firstUnreadDay',
    'core/events/readPeriods.ts readPeriodsOf',
  ],
  'Names and colours of fendles': [
    'core/fendles/colourSettle.ts coloursAfterPlan',
    'core/fendles/colourSettle.ts withNoteCounts',
    'core/fendles/fendleNames.ts areNamesNearDuplicate',
  ],
  'Titles and addresses of links': [
    'core/note-titles/displayTitle.ts searchRowLinkTitle',
    'core/links/webAddress.ts storedAddressKey',
  ],
  'Text in notes that programs write rather than the editor': [
    'core/note-text/blockWriter.ts blankLinesBetween',
    'core/note-text/blockWriter.ts writeBlock',
    'core/note-text/reader.ts analyzeMarkdown',
    'core/text-merge/lineUp.ts lineUpTexts',
    'core/text-merge/storedEdits.ts storedEditsForChange',
  ],
  'Saved things: whether AI found them in the text, their names and states': [
    'app/parts/things/freshness.ts asOfLine',
    'core/recipes/amounts/recipeUnits.ts RECIPE_MASS_UNITS',
    'core/things/thingNames.ts looksLikeProviderIdName',
    'core/things/thingNames.ts websiteNameIsTheAddress',
    'core/things/thingStates.ts chipUnreachableStates',
    'core/things/thingStates.ts thingStateFilterByKey',
  ],
  'Requests, responses and rows that nothing parses yet': [
    'core/wire/attachments.ts listAttachmentsResponseSchema',
    'core/wire/deviceTokens.ts revokeDeviceTokensResponseSchema',
    'core/wire/ingestExtract.ts ingestExtractRequestSchema',
    'core/wire/ingestExtract.ts ingestExtractResponseSchema',
    'core/wire/musicProvider.ts MUSIC_PROVIDER_OPTIONS',
    'core/wire/notePairs.ts notePairSchema',
    'core/wire/notePairs.ts noteRelatedSchema',
    'core/wire/noteTextChange.ts noteTextChangeKindSchema',
    'core/wire/saveTiming.ts saveTimingKindSchema',
    'core/wire/shareCapture.ts shareCaptureStatusSchema',
    'core/wire/suggestions.ts deleteSuggestionSchema',
    'core/wire/suggestions.ts mergeSuggestionSchema',
  ],
  'Components and icons that only the gallery shows': [
    'design/hero/heroStore.ts measureHero',
    'design/selection/selectionBar.ts selectionBarState',
  ],
  'Selecting whole lists, and fields that keep the focus while hidden': [
    'design/keyboard/closeKeyboard.ts registerHiddenFocusRelease',
    'design/selection/selectionSet.ts isAllSelected',
  ],
}
