import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { applyUpdateKeepingLines } from '@fendles/core/note-document/applyUpdateKeepingLines'
import { editText } from '@fendles/core/note-document/editText'
import { mergeUpdates } from '@fendles/core/note-document/mergeUpdates'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import * as Y from 'yjs'
import { writeClientState } from '../database/clientState'
import type { LibraryReader } from '../database/port'
import { REFUSED_TEXT_PREFIX } from '../schema/stuckText'
import type { LibrarySession } from '../sync/libraryWorker'
import { createPacedWork, TYPING_PACE } from '../sync/pacedWork'
import { releaseHeldOps } from '../writes/checklists/editHolds'
import { saveConfirmedState, saveTypedUpdate } from '../writes/note-document/documentWrites'
import { readNoteSyncState } from '../writes/note-document/noteSyncState'
import {
  countStoredUpdates,
  documentOf,
  hasGaps,
  hasNewerDownload,
  readLaterText,
  readStoredDocument,
  readStoredUpdates,
  type StoredUpdate,
  type TextUpdate,
  textsOf,
} from '../writes/note-document/storedDocument'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { exchangeText } from './exchangeText'
import { findLinesDeletedByDownload } from './findLinesDeletedByDownload'
import { type KeptReason, keepTypedText, replaceWithServerDocument } from './keptText'
import { lacksNewerText, queuedText } from './newerText'
import {
  endedAccess,
  grantedAccess,
  readNoteAccess,
  readOnlyReasonOf,
  type StoredNoteAccess,
  saveNoteAccess,
  whyNotSent,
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
import { backUpNoteTyping } from './noteTypingBackup'
import { TypingNotSavedError } from './typingNotSavedError'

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

/** The origin of changes that come from storage or the server, so that they aren't mistaken for typing. */
const STORED = Symbol('stored')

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

  /** The document that the person edits. */
  let document = new Y.Doc({ guid: 'note' })
  /** The document on the server, as far as this device knows. */
  let confirmed = new Y.Doc({ guid: 'note' })
  let isConfirmedSaved = true
  /** The stored copy of the server's document may be older than `confirmed`. */
  let isStoredOlder = false
  /** A newer version of the document may have been downloaded while updates were waiting to be sent. */
  let hasLaterDownload = false
  /** Stored updates that the document contains but the server doesn't have yet. */
  let waiting = new Map<string, TextUpdate>()
  let typed: Uint8Array[] = []
  /** Typing that the database is saving now. */
  let saving: Uint8Array[] = []
  let hasTyped = false
  let edition = 0
  /** Settles when everything typed in a replaced document has been saved. */
  let keepingLate = Promise.resolve()
  /** If set, typing in this document can't be added to the note, for this reason. */
  let rejectReason: KeptReason | null = null
  /**
   * While text is being sent ("held"), no deletion is sent, because text that arrived later would
   * restore the note. "waiting" means that there is a deletion to send afterwards.
   */
  let deletion: 'free' | 'held' | 'waiting' = 'free'

  const inTurn = createSerialQueue()
  const saver = createPacedWork(saveTyping, { ...TYPING_PACE, onEnd: publish })
  const sender = createPacedWork(exchange, { ...EXCHANGE_PACE, onEnd: publish })
  const snapshot = createObservableValue(read())
  let loaded = load()

  function applyEvent(event: NoteSessionEvent): void {
    state = noteSessionNext(state, event)
  }

  async function load(): Promise<void> {
    try {
      const { stored, laterText, syncState, access } = await db.readTransaction(async (tx) => ({
        stored: await readStoredDocument(tx, noteId),
        laterText: await readLaterText(tx, noteId),
        syncState: await readNoteSyncState(tx, noteId),
        access: await readNoteAccess(tx, userId, noteId),
      }))
      // Only the current document contains what was typed in the meantime. Save that before replacing the document.
      if (hasUnsaved()) {
        await saveAll()
        return load()
      }
      document.off('update', onDocumentChange)
      confirmed = documentOf(stored.confirmed)
      isStoredOlder = hasNewerDownload(stored)
      document = documentOf([...stored.confirmed, ...stored.updates.map(({ bytes }) => bytes)])
      hasLaterDownload = stored.updates.length > 0 && stored.confirmed.length > 1
      edition++
      document.on('update', onDocumentChange)
      waiting = byId(stored.updates)
      // A document with gaps is loaded from the server, like one that isn't on this device at all.
      const kind = stored.confirmed.length === 0 || hasGaps(document) ? 'getting' : 'ready'
      const isBehind = stored.updates.length === 0 && lacksNewerText(document, laterText)
      const newerText = queuedText(document, syncState) ?? (isBehind ? laterText : null)
      applyEvent({ type: 'read', kind, syncState, access, newerText })
    } catch (error) {
      if (signal.aborted) return
      applyEvent({ type: 'readFailed' })
      onError('reading a note from this device', error)
      await releaseTasks().catch((failure) => onError('sending the tasks of a note', failure))
    }
    publish()
    sender.ask()
  }

  function onDocumentChange(update: Uint8Array, origin: unknown): void {
    if (origin === STORED) return
    typed.push(update)
    hasTyped = true
    backUp()
    saver.ask()
    publish()
  }

  const backUp = () => backUpNoteTyping(db, noteId, [...saving, ...typed])

  async function saveTyping(): Promise<void> {
    if (typed.length === 0) return
    const id = newId()
    let bytes: Uint8Array = new Uint8Array()
    try {
      const isKept = await runWrite(
        db,
        async (ctx) => {
          await applyNewUpdates(ctx.tx)
          // Read `typed` after the `await`, so that it matches the document's text, which
          // `saveTypedUpdate` also stores.
          saving = typed
          typed = []
          bytes = mergeUpdates(saving)
          const access = accessOf(state)
          const reason = rejectReason ?? (access && (await whyRejected(ctx, access, bytes)))
          if (reason) {
            const updates = [...waiting.values(), { id, bytes }]
            await keepTypedText(ctx, { noteId, reason, document, updates })
            return true
          }
          await saveTypedUpdate(ctx, {
            noteId,
            id,
            bytes,
            document,
            confirmed: () => Y.encodeStateAsUpdate(confirmed),
            hasNewerDownload: isStoredOlder,
            onTasksFailed: (error) => onError('making tasks from typing', error),
          })
          applyEvent({ type: 'rowChanged', at: ctx.now })
          return false
        },
        [],
        { userId },
      )
      saving = []
      backUp()
      isStoredOlder = false
      waiting.set(id, { id, bytes })
      if (isKept) void removeKeptTyping()
      else applyEvent({ type: 'typingSaved' })
    } catch (error) {
      typed = [...saving, ...typed]
      saving = []
      if (!saver.isFailing()) onError('saving typing on this device', error)
      throw error
    }
    sender.ask()
  }

  /** Why typing in someone else's note can't be sent. Null if it can. */
  async function whyRejected(
    ctx: WriteContext,
    typedUnder: StoredNoteAccess,
    typing: Uint8Array,
  ): Promise<KeptReason | null> {
    const reason = await whyNotSent(ctx, noteId, typedUnder)
    if (reason || (await countStoredUpdates(ctx.tx, noteId)) >= waiting.size) return reason
    // Another share may have replaced the access just now. If earlier typing was removed with it, the server can't apply
    // what follows that typing.
    const stored = await readStoredDocument(ctx.tx, noteId)
    const updates = [...stored.updates.map(({ bytes }) => bytes), typing]
    const sendable = documentOf([...stored.confirmed, Y.encodeStateAsUpdate(confirmed), ...updates])
    return hasGaps(sendable) ? 'access_revoked' : null
  }

  /**
   * Removes rejected typing from the document. `saveTyping` has already stored it as a `KeptText`.
   * If the library closes first, the typing is removed when the library opens again.
   */
  async function removeKeptTyping(): Promise<void> {
    try {
      await checkForChanges()
    } catch (error) {
      if (!signal.aborted) onError('removing kept text from a shared note', error)
    }
  }

  async function exchange(): Promise<void> {
    if (!mayExchange(state) || !network.isOnline() || signal.aborted) return
    try {
      await checkStoredAccess()
      if (needsAccessCheck(state)) await checkAccess()
      if (accessOf(state)?.state === 'revoked') return
      const updates = await applyStoredUpdates()
      const hasText = updates.length > 0
      if (!needsExchange(state, { hasText, isAnswerSaved: isConfirmedSaved })) return
      applyEvent({ type: 'asking' })
      const askedUnder = accessOf(state)
      const outcome = hasText ? await sendText(updates) : await send(updates)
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

  /**
   * After too many failures, sends the note's tasks without its text, because the sync engine applies no changes from
   * others while the tasks are queued.
   */
  async function countFailedTry(): Promise<void> {
    const tries = (failedTries.get(noteId) ?? 0) + 1
    failedTries.set(noteId, tries)
    if (tries >= MAX_FAILED_TRIES) await releaseTasks()
  }

  /** Null if the note has just been deleted on this device, or another change to it has to be sent first. */
  async function sendText(updates: readonly StoredUpdate[]): Promise<ExchangeOutcome | null> {
    deletion = 'held'
    try {
      const syncState = await readNoteSyncState(db, noteId)
      if (!syncState.isDeletedHere && !syncState.isQueued) return await send(updates)
      // Remember this state. Otherwise `checkForChanges` might notice no change later, and never send the text.
      applyEvent({ type: 'syncStateRead', syncState, newerText: queuedText(document, syncState) })
      return null
    } finally {
      releaseDeletion()
    }
  }

  const send = (updates: readonly StoredUpdate[]) =>
    exchangeText({ noteId, db, api, deviceId, document, confirmed, updates })

  function releaseDeletion(): void {
    const isWaiting = deletion === 'waiting'
    deletion = 'free'
    if (isWaiting) onTextSent()
  }

  async function checkAccess(): Promise<void> {
    const askedUnder = accessOf(state)
    const answer = await api.access(noteId)
    await setAccess(answer.kind === 'ok' ? grantedAccess(answer.access) : endedAccess(askedUnder))
    applyEvent({ type: 'accessChecked' })
  }

  async function setAccess(next: StoredNoteAccess): Promise<void> {
    await saveAll()
    await runWrite(db, saveNoteAccess, [noteId, next], { userId })
    await checkStoredAccess()
  }

  /**
   * Checks whether the stored access to someone else's note has changed. Only one check at a time, because each would
   * replace the document, and text typed in between would be removed.
   */
  const checkStoredAccess = () => inTurn(followStoredAccess)

  async function followStoredAccess(): Promise<void> {
    const previous = accessOf(state)
    if (!isRead(state) || !isMaybeTheirs(state)) return
    const access = await readNoteAccess(db, userId, noteId)
    if (!access || JSON.stringify(access) === JSON.stringify(previous)) return
    applyEvent({ type: 'accessSaved', access })
    publish()
    // If the person could edit the note until now, the editor may still send typing. `replaceDocument` keeps it.
    const hasEnded = readOnlyReasonOf(access) !== null && readOnlyReasonOf(previous) === null
    if (access.state === 'revoked' || hasEnded) await replaceDocument(previous)
    else await replaceIfTextRemoved(previous)
  }

  /**
   * Must be checked before a response is stored. The access may have ended just now, and with it, the note's text was
   * removed from this device.
   */
  async function isRevoked(tx: LibraryReader): Promise<boolean> {
    return (await readNoteAccess(tx, userId, noteId))?.state === 'revoked'
  }

  async function replaceIfTextRemoved(typedUnder: StoredNoteAccess | null): Promise<void> {
    const updates = await readStoredUpdates(db, noteId)
    if (updates.length < waiting.size) await replaceDocument(typedUnder)
  }

  async function replaceDocument(typedUnder: StoredNoteAccess | null): Promise<void> {
    if (typedUnder) keepLateTyping(typedUnder)
    await load()
  }

  /** The editor may still send its last typing to a document that was replaced. Saves that typing as kept text. */
  function keepLateTyping(typedUnder: StoredNoteAccess): void {
    const oldDocument = document
    const lateReason = rejectReason ?? 'access_revoked'
    // Not a copy, because `saveTyping` also adds to this map until the new document is loaded.
    const kept = waiting
    const keep = async (ctx: WriteContext, updates: readonly TextUpdate[]) => {
      const reason = (await whyNotSent(ctx, noteId, typedUnder)) ?? lateReason
      await keepTypedText(ctx, { noteId, reason, document: oldDocument, updates })
    }
    oldDocument.on('update', (bytes: Uint8Array, origin: unknown) => {
      if (oldDocument === document || origin === STORED) return
      const id = newId()
      kept.set(id, { id, bytes })
      const updates = [...kept.values()]
      keepingLate = keepingLate
        .then(() => runWrite(db, keep, [updates], { userId }))
        .catch((error) => onError('keeping text of a shared note', error))
    })
  }

  /** Replaces the note with the server's version, because the server can't apply changes that are based on lost text. */
  async function restartFromServer(): Promise<void> {
    await saveAll()
    const stateVector = Y.encodeStateVector(new Y.Doc())
    const answer = await api.exchange(noteId, { knownTaskActions: [], stateVector, deviceId })
    if (answer.kind !== 'ok') throw new NotYetError('The server can’t send the note yet.')
    rejectReason = 'server_restored'
    try {
      const replace = async (ctx: WriteContext) => {
        if (await isRevoked(ctx.tx)) return
        await replaceWithServerDocument(ctx, noteId, answer.update)
      }
      await runWrite(db, replace, [], { userId })
      await replaceDocument(accessOf(state))
    } finally {
      rejectReason = null
    }
  }

  /** Applies updates that other parts of the app have stored, because they can change notes too. */
  async function applyStoredUpdates(reader: LibraryReader = db): Promise<StoredUpdate[]> {
    const updates = await readStoredUpdates(reader, noteId)
    for (const { id, bytes } of updates) {
      if (!waiting.has(id)) Y.applyUpdate(document, bytes, STORED)
    }
    waiting = byId(updates)
    return updates
  }

  /** Only reads the updates if there are new ones, because there can be thousands after a day offline. */
  async function applyNewUpdates(reader: LibraryReader): Promise<void> {
    if ((await countStoredUpdates(reader, noteId)) > waiting.size) await applyStoredUpdates(reader)
  }

  async function applyResponse(update: Uint8Array, sent: readonly StoredUpdate[]): Promise<void> {
    const seen = Y.decodeStateVector(Y.encodeStateVector(confirmed))
    if (applyUpdate(confirmed, update)) isConfirmedSaved = false
    if (sent.some(({ bytes }) => applyUpdate(confirmed, bytes)) || hasGaps(confirmed)) {
      const { confirmed: stored } = await db.readTransaction((tx) => readStoredDocument(tx, noteId))
      confirmed = documentOf(stored)
      throw new Error('Some of the text that was sent is missing on the server.')
    }
    // Lines that are restored by the merge are saved and sent like typing.
    const body = document.getText('body')
    editText(body, applyUpdateKeepingLines(document, { update, seen, origin: STORED }))
    if (hasLaterDownload) {
      hasLaterDownload = false
      const deleted = await findLinesDeletedByDownload(db, { noteId, confirmed, updates: sent })
      if (body.toString() === deleted.text) editText(body, deleted.edits)
    }
    const newerText = isRead(state) ? queuedText(document, state.syncState) : null
    applyEvent({ type: 'answered', isWhole: !hasGaps(document), newerText })
    if (sent.length === 0 && isConfirmedSaved) return
    const updateIds = sent.map(({ id }) => id)
    await runWrite(
      db,
      async (ctx) => {
        if (await isRevoked(ctx.tx)) return
        // Without this, the note's row would lose changes that other parts of the app made while the server was
        // responding, such as ticks.
        await applyNewUpdates(ctx.tx)
        const texts = typed.length > 0 ? null : textsOf(document)
        await saveConfirmedState(ctx, {
          noteId,
          state: Y.encodeStateAsUpdate(confirmed),
          updateIds,
          texts,
        })
      },
      [],
      { userId },
    )
    isConfirmedSaved = true
    isStoredOlder = false
    for (const id of updateIds) waiting.delete(id)
    if (waiting.size > 0) sender.ask()
    if (updateIds.length > 0) onTextSent()
  }

  async function handleRefusal(
    { code, message }: { code: string; message: string },
    { sent, askedUnder }: { sent: number; askedUnder: StoredNoteAccess | null },
  ): Promise<void> {
    switch (afterRefusal(state, { code, hasNewText: waiting.size > sent })) {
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

  async function showRefusal(refusal: { code: string; message: string }): Promise<void> {
    applyEvent({ type: 'refused', ...refusal })
    const lastUpdate = [...waiting.keys()].at(-1)
    if (lastUpdate) {
      const name = REFUSED_TEXT_PREFIX + noteId
      await db.writeTransaction((tx) => writeClientState(tx, name, lastUpdate))
    }
    await releaseTasks()
  }

  /** Releases the queued changes to tasks that were waiting for the note's text. */
  async function releaseTasks(): Promise<void> {
    await db.writeTransaction((tx) => releaseHeldOps(tx, noteId))
    onTextSent()
  }

  function read(): NoteTextSnapshot {
    const facts = factsOf(state)
    const status = noteTextStatus({
      ...facts,
      isClosed: isOver,
      isBeingWritten: hasTyped && !(isRead(state) && state.syncState.isDeletedHere),
      isOnline: network.isOnline(),
      couldNotSave: saver.isFailing(),
      isWaiting: hasUnsaved() || waiting.size > 0,
    })
    const newerText = isRead(state) ? state.newerText : null
    return { phase: facts.phase, status, newerText, edition }
  }

  function publish(): void {
    const next = read()
    if (JSON.stringify(next) !== JSON.stringify(snapshot.get())) snapshot.set(next)
  }

  function hasUnsaved(): boolean {
    return typed.length > 0 || saver.isRunning()
  }

  /** Checks whether the note was changed by a download or by another part of the app. */
  async function checkForChanges(): Promise<void> {
    await loaded
    await checkStoredAccess()
    if (!isRead(state)) return
    const updateCount = waiting.size
    await applyNewUpdates(db)
    if (waiting.size > updateCount) applyEvent({ type: 'typingSaved' })
    const syncState = await readNoteSyncState(db, noteId)
    if (JSON.stringify(syncState) === JSON.stringify(state.syncState)) return
    applyEvent({ type: 'syncStateRead', syncState, newerText: queuedText(document, syncState) })
    publish()
    sender.ask()
  }

  async function saveAll(): Promise<void> {
    try {
      while (hasUnsaved()) await saver.now()
    } catch (error) {
      throw new TypingNotSavedError(error)
    }
    await keepingLate
  }

  return {
    noteId,
    hasUnsaved,
    get document() {
      return state.kind === 'ready' ? document : null
    },
    holdsDeletion(): boolean {
      if (deletion === 'held') deletion = 'waiting'
      return deletion === 'waiting'
    },
    isStuck: () => isStuck(state),
    isGone: () => isGone(state),
    getSnapshot: snapshot.get,
    subscribe: snapshot.subscribe,

    saveAll,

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
      await saveAll()
      await sender.whenIdle()
    },

    async end(): Promise<void> {
      isOver = true
      publish()
      await loaded
      await sender.stop()
      await saver.stop()
      while (typed.length > 0) await saveTyping()
    },
  }
}

const byId = (updates: readonly TextUpdate[]) =>
  new Map(updates.map((update) => [update.id, update]))

/** Returns whether the update contained anything new. */
function applyUpdate(document: Y.Doc, update: Uint8Array): boolean {
  let isNew = false
  const notice = () => {
    isNew = true
  }
  document.on('update', notice)
  Y.applyUpdate(document, update)
  document.off('update', notice)
  return isNew
}
