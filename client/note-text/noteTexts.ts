import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { shared_note_access } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import type { Awareness } from 'y-protocols/awareness'
import type * as Y from 'yjs'
import { createCompleteness } from '../database/completeness'
import { isDeletedHereSql } from '../schema/deletedHere'
import type { LibrarySession, LibraryWorker } from '../sync/libraryWorker'
import { createPacedWork } from '../sync/pacedWork'
import type { HoldRule } from '../writes/holdRule'
import { saveWordsOfGoneNote } from '../writes/notes/remakeNote'
import { runWrite } from '../writes/runWrite'
import { createLiveNotes } from './liveNotes'
import { findAccessNews, saveAccessNews } from './noteAccess'
import {
  createNoteSession,
  type NoteSession,
  type NoteSessionOptions,
  type NoteTextSnapshot,
} from './noteSession'
import { createNoteTextApi } from './noteTextApi'
import { NOTHING_SPECIAL, noteTextStatus } from './noteTextStatus'

/** The words of one note, for as long as a screen or a service needs them. */
export type OpenNoteText = {
  noteId: NoteId
  /** Null until the note is ready. */
  readonly doc: Y.Doc | null
  /** Who is in the note, and where they write; null while the library is closed. */
  readonly awareness: Awareness | null
  /** The same object until something changes. */
  getSnapshot(): NoteTextSnapshot
  /** Gives the way to stop listening. */
  subscribe(listener: () => void): () => void
  /** Resolves once all that was typed is saved on this device. */
  flushLocal(): Promise<void>
  /** Tries again what failed. */
  retry(): void
  /** The words that aren't saved yet will still be. */
  close(): void
}

export type NoteTexts = LibraryWorker & {
  open(noteId: NoteId): OpenNoteText
  /** Resolves once all that was typed in any note is saved on this device. */
  saveTyping(): Promise<void>
  deletionsAfterText: HoldRule
}

const SEND_PACE = { restMs: 250, retryFirstMs: 1000, retryMaxMs: 30_000 }

/** What tells that a note changed, the person's own or somebody else's. */
const NOTE_TABLES = ['items', 'shared_note_copies', 'ps_crud', 'bulk_ops', 'note_text_updates']

/** Notes with words that the server lacks and would take. */
const WAITING_NOTES_SQL = Sql`SELECT item_id AS noteId, count(*) AS updates FROM note_text_updates u
  WHERE NOT ${isDeletedHereSql(Sql`u.item_id`)}
  GROUP BY item_id`

/** Keeps the words of notes in step with the server: of those that are open, and of all others. */
export function createNoteTexts(
  session: LibrarySession & Pick<NoteSessionOptions, 'onTextSent'>,
): NoteTexts {
  const { userId, db, network, signal, onError } = session
  const completeness = createCompleteness(db)
  const api = createNoteTextApi(session.api, signal)
  const deviceId = newId()
  const live = createLiveNotes(session.api, deviceId)
  /** By note, with the number of those who need it. */
  const sessions = new Map<string, { note: NoteSession; users: number }>()
  /** Closed notes that can't go, and with how many updates. With more of them they are tried again. */
  const stuck = new Map<string, number>()
  const vainTries = new Map<NoteId, number>()
  const sender = createPacedWork(sendClosedNotes, SEND_PACE)
  const accessFollower = createPacedWork(followAccess, SEND_PACE)
  let stops: (() => void)[] = []

  function hold(noteId: NoteId): NoteSession {
    const held = sessions.get(noteId)
    if (held) {
      held.users++
      return held.note
    }
    const note = createNoteSession({ ...session, noteId, api, deviceId, vainTries })
    sessions.set(noteId, { note, users: 1 })
    return note
  }

  async function release(noteId: NoteId): Promise<void> {
    const held = sessions.get(noteId)
    if (!held) return
    held.users--
    // If this fails, the note stays and goes on trying.
    await held.note.settle()
    if (held.users > 0 || sessions.get(noteId) !== held || held.note.hasUnsaved()) return
    sessions.delete(noteId)
    await held.note.end()
  }

  async function sendClosedNotes(): Promise<void> {
    if (!network.isOnline()) return
    let failure: unknown
    const notes = await db.getAll<{ noteId: NoteId; updates: number }>(WAITING_NOTES_SQL)
    for (const { noteId, updates } of notes) {
      if (signal.aborted) return
      if (sessions.has(noteId) || stuck.get(noteId) === updates) continue
      const note = hold(noteId)
      // One note that can't go must not keep the others.
      await note.sendAll().catch((error) => {
        failure = error
      })
      if (note.isStuck()) stuck.set(noteId, updates)
      await release(noteId)
      // Whoever has it open sees its words, and may copy them.
      if (note.isGone() && !sessions.has(noteId)) {
        await runWrite(db, saveWordsOfGoneNote, [noteId], { userId })
      }
    }
    if (failure) throw failure
  }

  /** Notes of others that aren't shared any more leave this device, whether or not they are open. */
  async function followAccess(): Promise<void> {
    try {
      const isComplete = completeness.isComplete([shared_note_access.name])
      const news = await findAccessNews(db, { userId, isComplete })
      if (news.length === 0) return
      await runWrite(db, saveAccessNews, [{ isComplete }], { userId })
      for (const { noteId } of news) await sessions.get(noteId)?.note.lookAgain()
    } catch (error) {
      if (!signal.aborted) onError('following the access to shared notes', error)
      throw error
    }
  }

  async function saveTyping(): Promise<void> {
    for (const { note } of sessions.values()) await note.saveAll()
  }

  return {
    start() {
      stops = [
        network.subscribe(() => {
          for (const { note } of sessions.values()) note.networkChanged()
          if (network.isOnline()) live.networkIsBack()
          sender.tryAgain()
          sender.ask()
        }),
        db.onChange(NOTE_TABLES, () => {
          for (const { note } of sessions.values()) {
            void note
              .lookAgain()
              .catch((error) => signal.aborted || onError('looking after a note', error))
          }
          sender.ask()
        }),
        db.onChange([shared_note_access.name], accessFollower.ask),
        completeness.subscribe(accessFollower.ask),
      ]
      accessFollower.ask()
      sender.ask()
    },

    open(noteId) {
      stuck.delete(noteId)
      const note = hold(noteId)
      const room = live.join(noteId, note.hearNews)
      let isOpen = true
      return {
        noteId,
        get doc() {
          return note.document
        },
        awareness: room.awareness,
        getSnapshot: note.getSnapshot,
        subscribe: note.subscribe,
        flushLocal: note.saveAll,
        retry: note.retry,
        close() {
          if (!isOpen) return
          isOpen = false
          room.leave()
          // What can't be saved was reported, and is tried again.
          void release(noteId).then(sender.ask, () => {})
        },
      }
    },

    saveTyping,

    deletionsAfterText: {
      async findWaiting(_db, ops) {
        const notes = new Set<string>()
        const waiting = ops.filter(({ entity, entityId, op }) => {
          if (entity !== 'item') return false
          const isHeld = op === 'delete' && sessions.get(entityId)?.note.holdsDeletion()
          if (isHeld) notes.add(entityId)
          // Nor may what follows it go first, as when it is undone.
          return notes.has(entityId)
        })
        return new Set(waiting.map(({ opId }) => opId))
      },
    },

    async flush() {
      await saveTyping()
      for (const { note } of sessions.values()) await note.sendAll()
      await sender.now()
    },

    async stop() {
      for (const stop of stops) stop()
      live.stop()
      await accessFollower.stop()
      await sender.stop()
      await Promise.allSettled([...sessions.values()].map(({ note }) => note.end()))
      sessions.clear()
    },
  }
}

/** For a screen that shows a note while no account is signed in to the library. */
export function closedNoteText(noteId: NoteId): OpenNoteText {
  const status = noteTextStatus({ ...NOTHING_SPECIAL, isClosed: true })
  const snapshot: NoteTextSnapshot = { phase: 'unreadable', status, earlierText: null, edition: 0 }
  return {
    noteId,
    doc: null,
    awareness: null,
    getSnapshot: () => snapshot,
    subscribe: () => () => {},
    flushLocal: () => Promise.reject(new Error('The library is closed.')),
    retry() {},
    close() {},
  }
}
