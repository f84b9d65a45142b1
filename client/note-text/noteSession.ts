import type { NoteId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { isSameValue } from '@fendles/core/values/isSameValue'
import * as Y from 'yjs'
import { writeLibraryFact } from '../database/libraryFactTable'
import { REFUSED_TEXT_PREFIX } from '../schema/stuckText'
import type { LibrarySession } from '../sync/libraryWorker'
import { createPacedWork } from '../sync/pacedWork'
import { releaseHeldOps } from '../writes/checklists/editHolds'
import { type NoteSyncState, readNoteSyncState } from '../writes/note-document/noteSyncState'
import {
  countStoredUpdates,
  hasGaps,
  type StoredUpdate,
} from '../writes/note-document/storedDocument'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { createDeletionHold } from './deletionHold'
import { exchangeText } from './exchangeText'
import { replaceWithServerDocument } from './keptText'
import { createLocalDocument } from './localDocument'
import { queuedText } from './newerText'
import {
  endedAccess,
  grantedAccess,
  isAccessRevoked,
  readNoteAccess,
  readOnlyReasonOf,
  type StoredNoteAccess,
  saveNoteAccess,
} from './noteAccess'
import {
  accessOf,
  afterRefusal,
  factsOf,
  isGone,
  isMaybeTheirs,
  isRead,
  isStuck,
  mayExchange,
  type NoteSessionEvent,
  type NoteSessionState,
  needsAccessCheck,
  needsExchange,
  noteSessionNext,
} from './noteSessionNext'
import type { ExchangeOutcome, NoteTextApi } from './noteTextApi'
import { type NotePhase, type NoteTextStatus, noteTextStatus } from './noteTextStatus'

export type NoteTextSnapshot = {
  phase: NotePhase
  status: NoteTextStatus
  /**
   * Shown read-only instead of the document, as long as the document lacks a change that is still being sent or
   * downloaded. Otherwise null.
   */
  newerText: string | null
  /** Changes when the document is replaced, for example because text that can't be sent was removed from it. */
  edition: number
}

export type NoteSession = ReturnType<typeof createNoteSession>

export type NoteSessionOptions = Pick<
  LibrarySession,
  'db' | 'userId' | 'network' | 'signal' | 'onError'
> & {
  noteId: NoteId
  api: NoteTextApi
  deviceId: string
  /** How many times in a row each note failed to sync although the server could be reached. Outlives the session. */
  failedTries: Map<NoteId, number>
  /** Called when operations that waited for the text may be sent. */
  onTextSent(): void
}

const NOT_LINED_UP = 'Fendles could not line this note up with the server.'

/**
 * After this many failures in a row, the note's tasks are sent without its text. That takes about 15 seconds, which is
 * longer than a restart of the server or the upload of a new note.
 */
const MAX_FAILED_TRIES = 5

const EXCHANGE_PACE = { restMs: 250, restMaxMs: 5000, retryFirstMs: 1000, retryMaxMs: 30_000 }

/** The server can't sync the note yet. This is expected, so it isn't reported. */
class NotYetError extends Error {
  override name = 'NotYetError'
}

/**
 * Syncs the text of one note while it is needed: saves typing on this device, sends it to the server and
 * receives what others wrote.
 */
export function createNoteSession(options: NoteSessionOptions) {
  const { noteId, db, userId, network, signal, api, deviceId, failedTries } = options
  const { onError, onTextSent } = options
  let state: NoteSessionState = { kind: 'loading' }
  let isOver = false

  const local = createLocalDocument({
    ...options,
    getAccess: () => accessOf(state),
    onEvent: applyEvent,
    onChange: publish,
    onSaved({ isKept }) {
      if (isKept) void removeKeptTyping()
      else applyEvent({ type: 'typingSaved' })
      sender.ask()
    },
  })
  const deletion = createDeletionHold(onTextSent)
  const checkInTurn = createSerialQueue()
  const sender = createPacedWork(exchange, { ...EXCHANGE_PACE, onEnd: publish })
  const snapshot = createObservableValue(read())
  let loaded = load()

  function applyEvent(event: NoteSessionEvent): void {
    state = noteSessionNext(state, event)
  }

  /** Also replaces the document with what is stored now. `typedUnder` is the access until now. */
  async function load(typedUnder: StoredNoteAccess | null = null): Promise<void> {
    try {
      await local.load(typedUnder)
    } catch (error) {
      if (signal.aborted) return
      applyEvent({ type: 'readFailed' })
      onError('reading a note from this device', error)
      await releaseTasks().catch((failure) => onError('sending the tasks of a note', failure))
    }
    publish()
    sender.ask()
  }

  async function exchange(): Promise<void> {
    if (!mayExchange(state) || !network.isOnline() || signal.aborted) return
    try {
      await checkStoredAccess()
      if (needsAccessCheck(state)) await checkAccess()
      if (accessOf(state)?.state === 'revoked') return
      const updates = await local.applyStoredUpdates()
      const hasText = updates.length > 0
      if (!needsExchange(state, { hasText, isAnswerSaved: local.isConfirmedSaved() })) return
      applyEvent({ type: 'asking' })
      const askedUnder = accessOf(state)
      const outcome = hasText ? await deletion.during(() => sendText(updates)) : await send(updates)
      if (outcome === null) return
      // The note may belong to someone else and not be downloaded yet. Without a stored access, its text would stay here
      // after the access ends.
      if (outcome.kind !== 'refused' && isRead(state) && isMaybeTheirs(state) && !state.access) {
        await checkAccess()
      }
      // The access may have ended while the server was responding. Then no part of the note may be stored here.
      await checkStoredAccess()
      if (accessOf(state)?.state === 'revoked') return
      if (outcome.kind === 'ok') await applyResponse(outcome.update, updates)
      else if (outcome.kind === 'refused')
        await handleRefusal(outcome, { sent: updates.length, askedUnder })
      // Text from earlier builds can follow text that was removed with an earlier access, so nobody can complete it.
      else if (isRead(state) && isMaybeTheirs(state)) await restartFromServer()
      else await showRefusal({ code: outcome.kind, message: NOT_LINED_UP })
      failedTries.delete(noteId)
    } catch (error) {
      applyEvent({ type: 'askingFailed' })
      const isAnswered = !(error instanceof TypeError) && !signal.aborted
      if (isAnswered) await countFailedTry()
      const isExpected = error instanceof TypeError || error instanceof NotYetError
      const isNew = !isExpected && !signal.aborted && !sender.isFailing()
      if (isNew) onError('sending the text of a note', error)
      throw error
    }
  }

  /** Null if the note has just been deleted on this device, or another change to it has to be sent first. */
  async function sendText(updates: readonly StoredUpdate[]): Promise<ExchangeOutcome | null> {
    const syncState = await readNoteSyncState(db, noteId)
    if (!syncState.isDeletedHere && !syncState.isQueued) return send(updates)
    // Remember this state. Otherwise `checkForChanges` might notice no change later, and never send the text.
    followSyncState(syncState)
    return null
  }

  function send(updates: readonly StoredUpdate[]): Promise<ExchangeOutcome> {
    const { document, confirmed } = local
    return exchangeText({ noteId, api, deviceId, document, confirmed, updates })
  }

  async function applyResponse(update: Uint8Array, sent: readonly StoredUpdate[]): Promise<void> {
    if (!(await local.mergeResponse(update, sent))) {
      await local.saveAll()
      applyEvent({ type: 'newsHeard' })
      return sender.ask()
    }
    const { document } = local
    const newerText = isRead(state) ? queuedText(document, state.syncState) : null
    applyEvent({ type: 'answered', isWhole: !hasGaps(document), newerText })
    await local.saveConfirmed(sent)
    if (local.waiting.size > 0) sender.ask()
    if (sent.length > 0) onTextSent()
  }

  async function handleRefusal(
    { code, message }: { code: string; message: string },
    { sent, askedUnder }: { sent: number; askedUnder: StoredNoteAccess | null },
  ): Promise<void> {
    switch (afterRefusal(state, { code, hasNewText: local.waiting.size > sent })) {
      case 'keepText':
        await checkAccess()
        // The owner may have restored the access in the meantime.
        if (readOnlyReasonOf(accessOf(state)) === null) throw new NotYetError(message)
        return
      case 'endAccess':
        await setAccess(endedAccess(askedUnder))
        // The person may have been given access again in the meantime.
        if (accessOf(state)?.state !== 'revoked') throw new NotYetError(message)
        return
      case 'beginFromServer':
        return restartFromServer()
      case 'tryLater':
        throw new NotYetError(message)
      case 'sendNewText':
        return sender.ask()
      case 'markDeleted':
        applyEvent({ type: 'deletedElsewhere' })
        return releaseTasks()
      case 'showRefusal':
        return showRefusal({ code, message })
    }
  }

  /** Replaces the note with the server's version, because the server can't apply changes that are based on lost text. */
  async function restartFromServer(): Promise<void> {
    await local.saveAll()
    const stateVector = Y.encodeStateVector(new Y.Doc())
    const answer = await api.exchange(noteId, { knownTaskActions: [], stateVector, deviceId })
    if (answer.kind !== 'ok') throw new NotYetError('The server can’t send the note yet.')
    await local.rejectTypingDuring('server_restored', async () => {
      const replace = async (ctx: WriteContext) => {
        if (await isAccessRevoked(ctx, noteId)) return
        await replaceWithServerDocument(ctx, noteId, answer.update)
      }
      await runWrite(db, replace, [], { userId })
      await load(accessOf(state))
    })
  }

  async function showRefusal(refusal: { code: string; message: string }): Promise<void> {
    applyEvent({ type: 'refused', ...refusal })
    const lastUpdate = [...local.waiting.keys()].at(-1)
    if (lastUpdate) {
      const name = REFUSED_TEXT_PREFIX + noteId
      await db.writeTransaction((tx) => writeLibraryFact(tx, name, lastUpdate))
    }
    await releaseTasks()
  }

  /**
   * After too many failures, sends the note's tasks without its text, because the sync engine applies no changes from
   * others while the tasks are queued.
   */
  async function countFailedTry(): Promise<void> {
    const tries = (failedTries.get(noteId) ?? 0) + 1
    failedTries.set(noteId, tries)
    if (tries >= MAX_FAILED_TRIES) await releaseTasks()
  }

  /** Releases the queued changes to tasks that were waiting for the note's text. */
  async function releaseTasks(): Promise<void> {
    await db.writeTransaction((tx) => releaseHeldOps(tx, noteId))
    onTextSent()
  }

  async function checkAccess(): Promise<void> {
    const askedUnder = accessOf(state)
    const answer = await api.access(noteId)
    await setAccess(answer.kind === 'ok' ? grantedAccess(answer.access) : endedAccess(askedUnder))
    applyEvent({ type: 'accessChecked' })
  }

  async function setAccess(next: StoredNoteAccess): Promise<void> {
    await local.saveAll()
    await runWrite(db, saveNoteAccess, [noteId, next], { userId })
    await checkStoredAccess()
  }

  /**
   * Checks whether the stored access to someone else's note has changed. Only one check at a time, because each would
   * replace the document, and text typed in between would be removed.
   */
  const checkStoredAccess = () => checkInTurn(followStoredAccess)

  async function followStoredAccess(): Promise<void> {
    const previous = accessOf(state)
    if (!isRead(state) || !isMaybeTheirs(state)) return
    const access = await readNoteAccess(db, userId, noteId)
    if (!access || isSameValue(access, previous)) return
    applyEvent({ type: 'accessSaved', access })
    publish()
    // If the person could edit the note until now, the editor may still send typing.
    const hasEnded = readOnlyReasonOf(access) !== null && readOnlyReasonOf(previous) === null
    const mustReplace = access.state === 'revoked' || hasEnded || (await isTextRemoved())
    if (mustReplace) await load(previous)
  }

  /** Whether text that could no longer be sent was removed from this device. */
  async function isTextRemoved(): Promise<boolean> {
    return (await countStoredUpdates(db, noteId)) < local.waiting.size
  }

  /** Checks whether the note was changed by a download or by another part of the app. */
  async function checkForChanges(): Promise<void> {
    await loaded
    await checkStoredAccess()
    if (!isRead(state)) return
    const updateCount = local.waiting.size
    await local.applyNewUpdates()
    if (local.waiting.size > updateCount) applyEvent({ type: 'typingSaved' })
    const syncState = await readNoteSyncState(db, noteId)
    if (isSameValue(syncState, state.syncState)) return
    followSyncState(syncState)
    publish()
    sender.ask()
  }

  function followSyncState(syncState: NoteSyncState): void {
    const newerText = queuedText(local.document, syncState)
    applyEvent({ type: 'syncStateRead', syncState, newerText })
  }

  /**
   * Removes rejected typing from the document. It has already been stored as a `KeptText`.
   * If the library closes first, the typing is removed when the library opens again.
   */
  async function removeKeptTyping(): Promise<void> {
    try {
      await checkForChanges()
    } catch (error) {
      if (!signal.aborted) onError('removing kept text from a shared note', error)
    }
  }

  function read(): NoteTextSnapshot {
    const facts = factsOf(state)
    const status = noteTextStatus({
      ...facts,
      isClosed: isOver,
      isBeingWritten: local.hasTyped() && !(isRead(state) && state.syncState.isDeletedHere),
      isOnline: network.isOnline(),
      couldNotSave: local.couldNotSave(),
      isWaiting: local.hasUnsaved() || local.waiting.size > 0,
    })
    const newerText = isRead(state) ? state.newerText : null
    return { phase: facts.phase, status, newerText, edition: local.edition }
  }

  function publish(): void {
    const next = read()
    if (!isSameValue(next, snapshot.get())) snapshot.set(next)
  }

  return {
    noteId,
    hasUnsaved: local.hasUnsaved,
    get document() {
      return state.kind === 'ready' ? local.document : null
    },
    holdsDeletion: deletion.holdsDeletion,
    isStuck: () => isStuck(state),
    isGone: () => isGone(state),
    getSnapshot: snapshot.get,
    subscribe: snapshot.subscribe,

    saveAll: local.saveAll,

    /** Fails if the exchange with the server fails. Does nothing while offline. */
    async sendAll(): Promise<void> {
      await loaded
      await sender.now()
    },

    checkForChanges,

    fetchNews(): void {
      applyEvent({ type: 'newsHeard' })
      sender.ask()
    },

    networkChanged(): void {
      publish()
      sender.tryAgain()
      sender.ask()
    },

    retry(): void {
      applyEvent({ type: 'retried' })
      if (state.kind === 'unreadable') loaded = load()
      sender.tryAgain()
      sender.ask()
    },

    async settle(): Promise<void> {
      await local.saveAll()
      await sender.whenIdle()
    },

    async end(): Promise<void> {
      isOver = true
      publish()
      await loaded
      await sender.stop()
      await local.end()
    },
  }
}
