import type { NoteSyncState } from '../writes/note-document/noteSyncState'
import { readOnlyReasonOf, type StoredNoteAccess } from './noteAccess'
import { NOTHING_SPECIAL, type NoteTextFacts, type ReadOnlyReason } from './noteTextStatus'

/** The state of syncing one note with the server. */
export type NoteSessionState = { kind: 'loading' } | { kind: 'unreadable' } | ReadNote

type ReadNote = {
  /** "getting": the document, or parts of it, still have to be loaded from the server. */
  kind: 'getting' | 'ready'
  syncState: NoteSyncState
  access: StoredNoteAccess | null
  isAccessChecked: boolean
  /** The access allowed editing at some time since the note was opened. */
  wasEditable: boolean
  /** The latest text, shown while the document lacks a change made outside of this session. */
  newerText: string | null
  server: ServerState
}

type ServerState =
  | { kind: 'mayHaveNews' }
  /** The server has been asked for changes, and there has been no sign of new ones since. */
  | { kind: 'heard' }
  | { kind: 'refused'; code: string; message: string }

export type NoteSessionEvent =
  | ({ type: 'read' } & Pick<ReadNote, 'kind' | 'syncState' | 'access' | 'newerText'>)
  | { type: 'readFailed' }
  | ReadNoteEvent

type ReadNoteEvent =
  /** This session has changed the note's row. */
  | { type: 'rowChanged'; at: string }
  | { type: 'typingSaved' }
  /** The note may have been changed outside of this session. */
  | { type: 'syncStateRead'; syncState: NoteSyncState; newerText: string | null }
  | { type: 'accessSaved'; access: StoredNoteAccess }
  | { type: 'accessChecked' }
  | { type: 'asking' | 'askingFailed' | 'newsHeard' }
  | { type: 'answered'; isWhole: boolean; newerText: string | null }
  | { type: 'deletedElsewhere' }
  | { type: 'refused'; code: string; message: string }
  | { type: 'retried' }

const MAY_HAVE_NEWS = { kind: 'mayHaveNews' } as const
const NOTHING_KNOWN = { isAccessChecked: false, wasEditable: false, server: MAY_HAVE_NEWS }

export function noteSessionNext(
  state: NoteSessionState,
  event: NoteSessionEvent,
): NoteSessionState {
  if (event.type === 'readFailed') return { kind: 'unreadable' }
  if (event.type === 'read') {
    const { type: _, ...found } = event
    const before = isRead(state) ? state : NOTHING_KNOWN
    const { isAccessChecked, server } = before
    return {
      ...found,
      isAccessChecked,
      server,
      wasEditable: before.wasEditable || isEditable(found),
    }
  }
  return isRead(state) ? readNoteNext(state, event) : state
}

function readNoteNext(state: ReadNote, event: ReadNoteEvent): ReadNote {
  const { syncState, server } = state
  switch (event.type) {
    case 'rowChanged':
      return { ...state, syncState: { ...syncState, changedAt: event.at } }
    case 'typingSaved':
      // Try again, because the new text may solve the problem.
      return server.kind === 'refused' ? { ...state, server: MAY_HAVE_NEWS } : state
    case 'syncStateRead': {
      const newerText = event.newerText ?? state.newerText
      const { syncState } = event
      return withNews({ ...state, syncState, newerText, isAccessChecked: false })
    }
    case 'accessSaved':
      return {
        ...state,
        access: event.access,
        wasEditable: state.wasEditable || isEditable(event),
      }
    case 'accessChecked':
      return { ...state, isAccessChecked: true }
    case 'asking':
      return { ...state, server: { kind: 'heard' } }
    case 'askingFailed':
    case 'newsHeard':
      return withNews(state)
    case 'answered': {
      const kind = event.isWhole ? 'ready' : state.kind
      return { ...state, kind, newerText: event.newerText }
    }
    case 'deletedElsewhere':
      return { ...state, syncState: { ...syncState, isDeleted: true } }
    case 'refused':
      return { ...state, server: { kind: 'refused', code: event.code, message: event.message } }
    case 'retried':
      return { ...state, server: MAY_HAVE_NEWS }
  }
}

/**
 * Remembers that the server may have changes by others. If it has refused this device's text, the
 * state stays "refused", because such changes don't make the text acceptable.
 */
function withNews(state: ReadNote): ReadNote {
  return state.server.kind === 'refused' ? state : { ...state, server: MAY_HAVE_NEWS }
}

export function isRead(state: NoteSessionState): state is ReadNote {
  return state.kind === 'getting' || state.kind === 'ready'
}

const isEditable = ({ access }: Pick<ReadNote, 'access'>) => readOnlyReasonOf(access) === null

export function mayExchange(state: NoteSessionState): boolean {
  if (!isRead(state) || state.server.kind === 'refused') return false
  return !state.syncState.isDeletedHere && !state.syncState.isQueued
}

/** New text is sent even if the note was deleted on another device, because it restores the note. */
export function needsExchange(
  state: NoteSessionState,
  { hasText, isAnswerSaved }: { hasText: boolean; isAnswerSaved: boolean },
): boolean {
  if (!isRead(state)) return false
  if (hasText) return true
  return !state.syncState.isDeleted && (state.server.kind === 'mayHaveNews' || !isAnswerSaved)
}

export function accessOf(state: NoteSessionState): StoredNoteAccess | null {
  return isRead(state) ? state.access : null
}

/** Whether trying again would fail in the same way. */
export function isStuck(state: NoteSessionState): boolean {
  return isRead(state) ? state.server.kind === 'refused' : state.kind === 'unreadable'
}

/** True if neither this device's library nor the server has the note any more. Only its unsent text is left. */
export function isGone(state: NoteSessionState): boolean {
  if (!isRead(state) || state.syncState.changedAt !== null) return false
  return state.server.kind === 'refused' && state.server.code === 'not_found'
}

export function needsAccessCheck(state: NoteSessionState): boolean {
  return isRead(state) && isShared(state) && !state.isAccessChecked
}

/** After the access has ended, the note's row is deleted, and only `access` tells that it was shared. */
function isShared({ syncState, access }: Pick<ReadNote, 'syncState' | 'access'>): boolean {
  return syncState.isShared || access !== null
}

/** Whether the note may belong to someone else. Without the note's row, the owner is unknown. */
export function isMaybeTheirs(state: Pick<ReadNote, 'syncState' | 'access'>): boolean {
  return isShared(state) || !state.syncState.isOwn
}

type RefusalStep =
  /** The text can no longer be sent, so it is kept separately. */
  | 'keepText'
  | 'endAccess'
  /**
   * The server has lost text by others. Only the owner's devices may resend it, so continue with
   * the server's version.
   */
  | 'beginFromServer'
  /** The server doesn't have the note yet. */
  | 'tryLater'
  /** The text has changed since it was sent, so the server may accept it now. */
  | 'sendNewText'
  | 'markDeleted'
  | 'showRefusal'

export function afterRefusal(
  state: NoteSessionState,
  { code, hasNewText }: { code: string; hasNewText: boolean },
): RefusalStep {
  if (isRead(state) && isShared(state)) {
    if (code === 'read_only') return 'keepText'
    if (code === 'not_found') return 'endAccess'
    if (code === 'client_id_conflict') return 'beginFromServer'
  }
  if (isRead(state) && isMaybeTheirs(state) && code === 'access_revoked') return 'endAccess'
  const hasRow = isRead(state) && state.syncState.changedAt !== null
  if (code === 'not_found' && hasRow) return 'tryLater'
  if (code === 'note_deleted') return 'markDeleted'
  return hasNewText ? 'sendNewText' : 'showRefusal'
}

export function factsOf(state: NoteSessionState): NoteTextFacts {
  if (!isRead(state)) return { ...NOTHING_SPECIAL, phase: state.kind }
  return {
    ...NOTHING_SPECIAL,
    phase: state.kind,
    isDeleted: state.syncState.isDeleted,
    // The person can't type while the access is unknown, because the server might refuse the text later.
    readOnlyReason: isMaybeTheirs(state) ? readOnlyReasonNow(state) : null,
    isBehind: state.newerText !== null,
    refusal: state.server.kind === 'refused' ? state.server.message : null,
  }
}

function readOnlyReasonNow({ access, wasEditable }: ReadNote): ReadOnlyReason | null {
  const reason = readOnlyReasonOf(access)
  return reason === 'reader' && wasEditable ? 'reader_now' : reason
}
