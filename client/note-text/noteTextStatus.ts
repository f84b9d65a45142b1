export type NotePhase =
  | 'loading'
  /** The note's document isn't on this device yet. */
  | 'getting'
  | 'ready'
  | 'unreadable'

/** What a note's page tells about its words. */
export type NoteTextStatus = {
  /** The person may type. */
  editable: boolean
  badge: Badge | null
  badgeText: string
  /** A sentence above the note, for what the person should know before they go on. */
  band: string | null
  canRetry: boolean
  /** Null for one's own note, and where one may write in another's. */
  accessEnd: AccessEnd | null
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
 * Why a person can't write in another's note. "unknown": the server has yet to say what they may do.
 * "reader_now": they could until a moment ago.
 */
export type AccessEnd = 'removed' | 'reader' | 'reader_now' | 'paused' | 'unknown'

export type NoteTextFacts = {
  phase: NotePhase
  isClosed: boolean
  isDeleted: boolean
  /** Why the person may only read a shared note; null when they may write in it. */
  accessEnd: AccessEnd | null
  isOnline: boolean
  /** The last try to keep typed words on this device failed. */
  couldNotSave: boolean
  /** The server lacks some of the words. */
  isWaiting: boolean
  /** An earlier change of the whole text is on its way, and the document doesn't have it yet. */
  isBehind: boolean
  /** What the server said when it would not take the words. */
  refusal: string | null
}

export const NOTHING_SPECIAL: NoteTextFacts = {
  phase: 'ready',
  isClosed: false,
  isDeleted: false,
  accessEnd: null,
  isOnline: true,
  couldNotSave: false,
  isWaiting: false,
  isBehind: false,
  refusal: null,
}

const ACCESS_BANDS: Record<AccessEnd, string | null> = {
  removed: 'This note is no longer shared with you.',
  // The note's page says so beside its writer's name.
  reader: null,
  reader_now: 'You can now only read this note.',
  paused: 'Sharing of this note is paused.',
  unknown: null,
}

const BADGE_TEXTS: Record<Badge, string> = {
  getting_ready: 'Getting ready',
  cannot_open: 'Can’t open',
  cannot_save: 'Not saved',
  deleted: 'Deleted',
  read_only: 'Read only',
  not_taken: 'Not sent',
  saving: 'Sending',
  offline: 'Saved here',
}

export function noteTextStatus(facts: NoteTextFacts): NoteTextStatus {
  const badge = badgeOf(facts)
  const { phase, isClosed, isDeleted, isBehind, accessEnd } = facts
  return {
    editable: phase === 'ready' && !isClosed && !isDeleted && !isBehind && accessEnd === null,
    badge,
    badgeText: badge ? BADGE_TEXTS[badge] : '',
    band: bandOf(facts, badge),
    canRetry: badge === 'cannot_open' || badge === 'not_taken',
    accessEnd,
  }
}

function badgeOf(facts: NoteTextFacts): Badge | null {
  if (facts.isClosed || facts.phase === 'unreadable') return 'cannot_open'
  if (facts.isDeleted) return 'deleted'
  if (facts.couldNotSave) return 'cannot_save'
  if (facts.accessEnd) return 'read_only'
  if (facts.refusal) return 'not_taken'
  if (facts.phase !== 'ready' || facts.isBehind) return 'getting_ready'
  if (!facts.isWaiting) return null
  return facts.isOnline ? 'saving' : 'offline'
}

function bandOf(facts: NoteTextFacts, badge: Badge | null): string | null {
  const { phase, isClosed, isOnline, refusal, accessEnd } = facts
  switch (badge) {
    case 'cannot_open':
      return isClosed
        ? 'The library on this device is closed.'
        : 'This note’s words could not be read on this device.'
    case 'cannot_save':
      return 'Your latest words could not be saved on this device. Leave the note open.'
    case 'deleted':
      return 'This note was deleted.'
    case 'read_only':
      return accessEnd && ACCESS_BANDS[accessEnd]
    case 'not_taken':
      return refusal
    case 'getting_ready':
      // What is here already opens in a moment, and needs no network.
      return isOnline || phase === 'loading'
        ? null
        : 'This note can be changed once you are online.'
    default:
      return null
  }
}
