/** Limits of the app and the server. Lengths are in UTF-16 code units. */

const MIB = 1024 * 1024

/**
 * For texts that the share sheet saves without opening the app, and for texts that the writing
 * tools send to a model. Notes can be longer, up to `NOTE_PUSH_CONTENT_MAX_LENGTH`.
 */
export const NOTE_CONTENT_MAX_LENGTH = 100_000
export const SHARED_TITLE_MAX_LENGTH = 200
/** For things and fendles. */
export const NAME_MAX_LENGTH = 200
export const SPEAKER_NAME_MAX_LENGTH = 80
export const EMAIL_ADDRESS_MAX_LENGTH = 254
export const FENDLE_DESCRIPTION_MAX_LENGTH = 1000
/** Every level makes it more expensive to work out who can see what is on a fendle. */
export const FENDLE_MAX_LEVELS = 50
export const NOTE_PUSH_CONTENT_MAX_LENGTH = 4_000_000
/** The server refuses longer titles, because lists read whole titles and people paste pages by mistake. */
export const NOTE_PUSH_TITLE_MAX_LENGTH = 10_000

export const ACCOUNT_LAYOUT_NAME_MAX = 64
/** A multiple of 1024, because the error message gives it in KB. */
export const ACCOUNT_LAYOUT_MAX_BYTES = 64 * 1024

/** For pictures that a model looks at or that come from web pages. Pictures in notes can be as large as other files. */
export const READ_PICTURE_MAX_BYTES = 5 * MIB
/** For files in notes, except videos. */
export const FILE_MAX_BYTES = 128 * MIB
export const VIDEO_UPLOAD_MAX_BYTES = 750 * MIB
/** A whole number of minutes, because the error message gives it in minutes. */
export const VIDEO_UPLOAD_MAX_SECONDS = 30 * 60

export const VOICE_MAX_SECONDS = 30 * 60
/** In hertz. The rate that speech recognition expects. */
export const TRANSCRIBE_SAMPLE_RATE = 16_000

export const SYNC_PUSH_MAX_OPS = 100
/** Well below the client's timeout, so that a slow server can still report what it has applied. */
export const SYNC_PUSH_SERVER_BUDGET_MS = 20_000
export const SYNC_PUSH_TIMEOUT_MS = 30_000

export const SEARCH_MAX_LIMIT = 50
export const SEARCH_SEMANTIC_TOP_K = 20
export const SEARCH_SEMANTIC_MIN_QUERY_LENGTH = 3
/** Many places have a two-character name, such as 東京. */
export const PLACE_SEARCH_MIN_QUERY_LENGTH = 2

/** For requests that people type for a model, such as "make it shorter" or "just the speakers". */
export const AI_REQUEST_MAX_LENGTH = 500

export const CHAT_MESSAGE_MAX_LENGTH = 4000
export const CHAT_MAX_REFERENCED_ITEMS = 10
export const CHAT_FILE_MAX_BYTES = 5 * MIB
/**
 * If an answer pauses for this long, the connection counts as lost. The server sends something at least every ten
 * seconds.
 */
export const CHAT_STREAM_STALL_TIMEOUT_MS = 30_000
export const CHAT_HEARTBEAT_MS = 10_000

/** How long a message with an Undo button normally stays. */
export const UNDO_WINDOW_MS = 6000

/**
 * A change to sharing can be undone for at least this long. The time is longer than
 * `UNDO_WINDOW_MS`, because the message with the Undo button stays while the mouse is over it.
 */
export const MAX_UNDO_OFFER_MS = 60_000
