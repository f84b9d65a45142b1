export type NotePhase =
  | 'loading'
  /** This device doesn't have the note's whole Yjs document yet. */
  | 'getting'
  | 'ready'
  | 'unreadable'

export type NoteTextStatus = {
  editable: boolean
  badge: Badge | null
  /** A message above the note. */
  band: string | null
  canRetry: boolean
  /** Null if the person may edit the note. */
  readOnlyReason: ReadOnlyReason | null
}

type Badge =
  | 'getting_ready'
  | 'cannot_open'
  | 'cannot_save'
  | 'deleted'
  | 'read_only'
  | 'not_taken'
  | 'saving'
  | 'offline'

/**
 * Why a person can't edit someone else's note. "reader_now": they lost permission to edit while the note was open.
 * "unknown": the server hasn't said yet what they may do.
 */
export type ReadOnlyReason = 'removed' | 'reader' | 'reader_now' | 'paused' | 'unknown'

export type NoteTextFacts = {
  phase: NotePhase
  isClosed: boolean
  isDeleted: boolean
  /** The person is writing in the note. If another device deletes it, they can go on, and their text restores it. */
  isBeingWritten: boolean
  /** Null if the person may edit the note. */
  readOnlyReason: ReadOnlyReason | null
  isOnline: boolean
  couldNotSave: boolean
  /** The server doesn't have all of the text yet. */
  isWaiting: boolean
  /** The latest text isn't in the note's Yjs document yet, so it is read-only. */
  isBehind: boolean
  /** The message to show if the server didn't accept the text. */
  refusal: string | null
}

export const NOTHING_SPECIAL: NoteTextFacts = {
  phase: 'ready',
  isClosed: false,
  isDeleted: false,
  isBeingWritten: false,
  readOnlyReason: null,
  isOnline: true,
  couldNotSave: false,
  isWaiting: false,
  isBehind: false,
  refusal: null,
}

const ACCESS_BANDS: Record<ReadOnlyReason, string | null> = {
  removed: 'This note is no longer shared with you.',
  // The note's page says "You can read it" next to the owner's name.
  reader: null,
  reader_now: 'You can now only read this note.',
  paused: 'Sharing of this note is paused.',
  unknown: null,
}

export function noteTextStatus(facts: NoteTextFacts): NoteTextStatus {
  const badge = badgeOf(facts)
  const { phase, isClosed, isDeleted, isBeingWritten, isBehind, readOnlyReason } = facts
  const isGone = isDeleted && !isBeingWritten
  return {
    editable: phase === 'ready' && !isClosed && !isGone && !isBehind && readOnlyReason === null,
    badge,
    band: bandOf(facts, badge),
    canRetry: badge === 'cannot_open' || badge === 'not_taken',
    readOnlyReason,
  }
}

function badgeOf(facts: NoteTextFacts): Badge | null {
  if (facts.isClosed || facts.phase === 'unreadable') return 'cannot_open'
  const isComingBack = facts.isBeingWritten && facts.isWaiting
  if (facts.isDeleted && !isComingBack) return 'deleted'
  if (facts.couldNotSave) return 'cannot_save'
  if (facts.readOnlyReason) return 'read_only'
  if (facts.refusal) return 'not_taken'
  if (facts.phase !== 'ready' || facts.isBehind) return 'getting_ready'
  if (!facts.isWaiting) return null
  return facts.isOnline ? 'saving' : 'offline'
}

function bandOf(facts: NoteTextFacts, badge: Badge | null): string | null {
  const { phase, isClosed, isOnline, refusal, readOnlyReason } = facts
  switch (badge) {
    case 'cannot_open':
      return isClosed
        ? 'The library on this device is closed.'
        : 'This note could not be read on this device.'
    case 'cannot_save':
      return 'Your latest changes could not be saved on this device. Keep this note open.'
    case 'deleted':
      return 'This note was deleted.'
    case 'read_only':
      return readOnlyReason && ACCESS_BANDS[readOnlyReason]
    case 'not_taken':
      return refusal
    case 'getting_ready':
      // No message while loading: notes that are on this device open in a moment, even without a network.
      return isOnline || phase === 'loading'
        ? null
        : 'This note can be changed once you are online.'
    default:
      return null
  }
}
