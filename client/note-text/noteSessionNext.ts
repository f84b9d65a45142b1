import type { NoteStanding } from '../writes/note-document/noteStanding'
import { accessEndOf, type StoredNoteAccess } from './noteAccess'
import { type AccessEnd, NOTHING_SPECIAL, type NoteTextFacts } from './noteTextStatus'

/** One note between this device and the server, apart from its documents. */
export type NoteSessionState = { kind: 'loading' } | { kind: 'unreadable' } | ReadNote

type ReadNote = {
  /** "getting": the server has yet to give the note's document, or to fill its gaps. */
  kind: 'getting' | 'ready'
  standing: NoteStanding
  /** What the person may do with somebody else's note. */
  access: StoredNoteAccess | null
  isAccessChecked: boolean
  /** The person could write in it at some time since it was opened. */
  wasEditable: boolean
  /** What the note reads while a change on its way, here or there, isn't in its document yet. */
  earlierText: string | null
  server: ServerState
}

type ServerState =
  /** Others may have written in the note. */
  | { kind: 'mayHaveNews' }
  | { kind: 'heard' }
  /** It would not take the words. */
  | { kind: 'refused'; code: string; message: string }

export type NoteSessionEvent =
  | ({ type: 'read' } & Pick<ReadNote, 'kind' | 'standing' | 'access' | 'earlierText'>)
  | { type: 'readFailed' }
  | ReadNoteEvent

type ReadNoteEvent =
  /** This session changes the note's row. */
  | { type: 'rowChanged'; at: string }
  | { type: 'typingSaved' }
  /** The note may have changed here without this session. */
  | { type: 'standingRead'; standing: NoteStanding; earlierText: string | null }
  | { type: 'accessSaved'; access: StoredNoteAccess }
  | { type: 'accessChecked' }
  | { type: 'asking' | 'askingFailed' | 'newsHeard' }
  | { type: 'answered'; isWhole: boolean; earlierText: string | null }
  | { type: 'deletedElsewhere' }
  | { type: 'refused'; code: string; message: string }
  /** The person wants another try. */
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
    const known = isRead(state) ? state : NOTHING_KNOWN
    const { isAccessChecked, server } = known
    return {
      ...found,
      isAccessChecked,
      server,
      wasEditable: known.wasEditable || isEditable(found),
    }
  }
  return isRead(state) ? readNoteNext(state, event) : state
}

function readNoteNext(state: ReadNote, event: ReadNoteEvent): ReadNote {
  const { standing, server } = state
  switch (event.type) {
    case 'rowChanged':
      return { ...state, standing: { ...standing, changedAt: event.at } }
    case 'typingSaved':
      // The new words may be what the server missed in the refused ones.
      return server.kind === 'refused' ? { ...state, server: MAY_HAVE_NEWS } : state
    case 'standingRead': {
      const earlierText = event.earlierText ?? state.earlierText
      const { standing } = event
      return withNews({ ...state, standing, earlierText, isAccessChecked: false })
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
      return { ...state, kind, earlierText: event.earlierText }
    }
    case 'deletedElsewhere':
      return { ...state, standing: { ...standing, isDeleted: true } }
    case 'refused':
      return { ...state, server: { kind: 'refused', code: event.code, message: event.message } }
    case 'retried':
      return { ...state, server: MAY_HAVE_NEWS }
  }
}

/** They don't change why the server refused the words. */
function withNews(state: ReadNote): ReadNote {
  return state.server.kind === 'refused' ? state : { ...state, server: MAY_HAVE_NEWS }
}

export function isRead(state: NoteSessionState): state is ReadNote {
  return state.kind === 'getting' || state.kind === 'ready'
}

const isEditable = ({ access }: Pick<ReadNote, 'access'>) => accessEndOf(access) === null

/** Whether the server may hear of the note now. */
export function mayExchange(state: NoteSessionState): boolean {
  if (!isRead(state) || state.server.kind === 'refused') return false
  return !state.standing.isDeletedHere && !state.standing.isQueued
}

/** Whether there is anything to send or to ask for. New words bring back a deleted note. */
export function needsExchange(
  state: NoteSessionState,
  { hasWords, isAnswerSaved }: { hasWords: boolean; isAnswerSaved: boolean },
): boolean {
  if (!isRead(state)) return false
  if (hasWords) return true
  return !state.standing.isDeleted && (state.server.kind === 'mayHaveNews' || !isAnswerSaved)
}

export function accessOf(state: NoteSessionState): StoredNoteAccess | null {
  return isRead(state) ? state.access : null
}

/** Another try would end like the last one. */
export function isStuck(state: NoteSessionState): boolean {
  return isRead(state) ? state.server.kind === 'refused' : state.kind === 'unreadable'
}

/** Neither this device's library nor the server has the note any more: only its words are left. */
export function isGone(state: NoteSessionState): boolean {
  if (!isRead(state) || state.standing.changedAt !== null) return false
  return state.server.kind === 'refused' && state.server.code === 'not_found'
}

export function needsAccessCheck(state: NoteSessionState): boolean {
  return isRead(state) && isShared(state) && !state.isAccessChecked
}

/** When the access ends, the note's row goes, and only what was known of the access is left. */
function isShared({ standing, access }: Pick<ReadNote, 'standing' | 'access'>): boolean {
  return standing.isShared || access !== null
}

/**
 * Whether the note can be somebody else's. One that was opened just as its access ended is known by
 * its words alone.
 */
export function isMaybeTheirs(state: Pick<ReadNote, 'standing' | 'access'>): boolean {
  return isShared(state) || !state.standing.isOwn
}

/** What to do when the server doesn't take what it was sent. */
type RefusalStep =
  /** The words may not go any more: they become the person's own. */
  | 'keepWords'
  | 'endAccess'
  /** It lost what others wrote, and takes that from the note's owner alone. */
  | 'beginFromServer'
  /** It hasn't heard of the note yet. */
  | 'tryLater'
  /** What was typed meanwhile may be what it missed. */
  | 'sendNewWords'
  | 'markDeleted'
  | 'tell'

export function afterRefusal(
  state: NoteSessionState,
  { code, hasNewWords }: { code: string; hasNewWords: boolean },
): RefusalStep {
  if (isRead(state) && isShared(state)) {
    if (code === 'read_only') return 'keepWords'
    if (code === 'not_found') return 'endAccess'
    if (code === 'client_id_conflict') return 'beginFromServer'
  }
  if (isRead(state) && isMaybeTheirs(state) && code === 'access_revoked') return 'endAccess'
  const isHere = isRead(state) && state.standing.changedAt !== null
  if (code === 'not_found' && isHere) return 'tryLater'
  if (code === 'note_deleted') return 'markDeleted'
  return hasNewWords ? 'sendNewWords' : 'tell'
}

/** What the state says about the words, for `noteTextStatus`. */
export function factsOf(state: NoteSessionState): NoteTextFacts {
  if (!isRead(state)) return { ...NOTHING_SPECIAL, phase: state.kind }
  return {
    ...NOTHING_SPECIAL,
    phase: state.kind,
    isDeleted: state.standing.isDeleted,
    accessEnd: isShared(state) ? accessEndNow(state) : null,
    isBehind: state.earlierText !== null,
    refusal: state.server.kind === 'refused' ? state.server.message : null,
  }
}

function accessEndNow({ access, wasEditable }: ReadNote): AccessEnd | null {
  const end = accessEndOf(access)
  return end === 'reader' && wasEditable ? 'reader_now' : end
}
