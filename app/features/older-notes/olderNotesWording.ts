import { OLDER_NOTES_BATCH_SIZE, type StopReason } from '@fendles/core/wire/olderNotes'

export const OLDER_NOTES_WORDING = {
  title: 'Older notes',
  rowTitle: 'Bring older notes up to date',
  rowDetail: 'Pictures, videos and words for posts saved before',
  what: 'Reads the posts and videos saved before the note page could: their pictures, video and words. It starts with a few notes and asks before the rest.',
  start: 'Start with a few notes',
  onlyFew: `Only ${OLDER_NOTES_BATCH_SIZE} notes`,
  startAgain: 'Run it again',
  sampling: 'Trying a few notes…',
  running: 'Bringing notes up to date…',
  goAhead: 'Go ahead',
  notNow: 'Not now',
  asking: 'Asking…',
  cannotRun: 'The server can’t run this now.',
  couldNotStart: 'Couldn’t start. Try again.',
  couldNotAnswer: 'Couldn’t send your answer. Try again.',
  couldNotLoad: 'Couldn’t load the last run.',
}

export const STOP_REASON_LINES: Record<StopReason, string> = {
  declined: 'Stopped: you said not now.',
  not_confirmed: 'Stopped: nobody answered in time.',
  pipeline_disabled: 'Stopped: reading is turned off on the server.',
  stalled: 'Stopped: it stopped making progress.',
  batch_cap: 'Stopped at its limit for one run. Run it again for the rest.',
  insufficient_credits: 'Stopped: the account ran out of credits.',
  never_started: 'It never started.',
}
