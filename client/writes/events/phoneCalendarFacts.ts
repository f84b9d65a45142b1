// The names of the library facts about the phone's calendar.

/** Facts about reading the calendar (`readingFacts.ts`). Deleted when this device connects or disconnects it. */
export const PHONE_READING_FACTS = {
  unsent: 'calendar_apple_unsent',
  startedAt: 'calendar_apple_last_started_at',
  progress: 'calendar_apple_progress',
  finishedAt: 'calendar_apple_last_finished_at',
  failure: 'calendar_apple_last_failure',
  unwritten: 'calendar_apple_unwritten',
  missing: 'calendar_apple_held_removals',
  sending: 'calendar_apple_pending_sent',
  lastSeriesEdit: 'calendar_apple_last_series_edit',
  /** The periods that have been read completely. */
  periodsRead: 'calendar_apple_chunks_read',
} as const

/** A disconnected calendar whose events are removed, even if they only arrive later. */
export const REMOVAL_FACT = 'calendar_apple_remove_pending'

/**
 * The id of the operation that asks the server to let this phone read the calendar. Removed once the server has
 * accepted it.
 */
export const CONNECTING_FACT = 'calendar_apple_connecting'

/** Set by developers who want the calendar to be read before the first download has finished. */
export const READ_UNDOWNLOADED_FACT = 'calendar_dev_skip_first_pull'
