// What the phone that reads the calendar into the library notes in its `client_state`.

/** About its last reading. Nothing of it holds once the calendar is connected anew. */
export const PHONE_READING_FACTS = {
  lastStartedAt: 'calendar_apple_last_started_at',
  progress: 'calendar_apple_progress',
  lastFinishedAt: 'calendar_apple_last_finished_at',
  lastFailure: 'calendar_apple_last_failure',
  unwritten: 'calendar_apple_unwritten',
  heldRemovals: 'calendar_apple_held_removals',
  pendingSent: 'calendar_apple_pending_sent',
} as const

/** The months of which the library has all events. */
export const MONTHS_READ_FACT = 'calendar_apple_chunks_read'

/** The events of a disconnected calendar that still have to go. */
export const REMOVAL_FACT = 'calendar_apple_remove_pending'

/** The operation that asks the server to let this phone read, until it has said yes. */
export const CONNECTING_FACT = 'calendar_apple_connecting'

/** Set by developers who don't want to wait for the first download before the calendar is read. */
export const READ_UNDOWNLOADED_FACT = 'calendar_dev_skip_first_pull'
