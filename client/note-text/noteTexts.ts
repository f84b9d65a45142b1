import { newId } from '@fendles/core/ids/recordId'
import type { Awareness } from 'y-protocols/awareness'
import type * as Y from 'yjs'
import type { LibrarySession, LibraryWorker } from '../library/libraryWorker'
import { createLiveNotes } from './liveNotes'
import {
  createNoteSession,
  type NoteFact,
  type NoteSession,
  type NoteTextSnapshot,
} from './noteSession'
import { createNoteTextApi } from './noteTextApi'
import { noteTextStatus } from './noteTextStatus'
import { createPacedWork } from './pacedWork'

/** The words of one note, for as long as a screen or a service needs them. */
export type OpenNoteText = {
  noteId: string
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
  keepWithNextSave(fact: NoteFact): void
  /** Tries again what failed. */
  retry(): void
  /** The words that aren't saved yet will still be. */
  close(): void
}

export type NoteTexts = LibraryWorker & { open(noteId: string): OpenNoteText }

const SEND_PACE = { restMs: 250, retryFirstMs: 1000, retryMaxMs: 30_000 }

/** Notes with words that the server lacks and would take. */
const WAITING_NOTES_SQL = `SELECT DISTINCT u.item_id AS noteId FROM note_text_updates u
  WHERE NOT EXISTS (SELECT 1 FROM items WHERE id = u.item_id AND deleted_at IS NOT NULL)
  ORDER BY noteId`

/** Keeps the words of notes in step with the server: of those that are open, and of all others. */
export function createNoteTexts(session: LibrarySession): NoteTexts {
  const { db, network, signal, onError } = session
  const api = createNoteTextApi(session.api, signal)
  const deviceId = newId()
  const live = createLiveNotes(session.api, deviceId)
  /** By note, with the number of those who need it. */
  const sessions = new Map<string, { note: NoteSession; users: number }>()
  /** Closed notes whose words the server refused. They go again with newer words. */
  const refused = new Set<string>()
  const sender = createPacedWork(sendClosedNotes, SEND_PACE)
  let stops: (() => void)[] = []

  function hold(noteId: string): NoteSession {
    const held = sessions.get(noteId)
    if (held) {
      held.users++
      return held.note
    }
    const note = createNoteSession({ ...session, noteId, api, deviceId })
    sessions.set(noteId, { note, users: 1 })
    return note
  }

  async function release(noteId: string): Promise<void> {
    const held = sessions.get(noteId)
    if (!held) return
    held.users--
    // If this fails, the note stays and goes on trying.
    await held.note.saveAll()
    if (held.users > 0 || sessions.get(noteId) !== held || held.note.hasUnsaved()) return
    sessions.delete(noteId)
    await held.note.end()
    sender.ask()
  }

  async function sendClosedNotes(): Promise<void> {
    if (!network.isOnline()) return
    let failure: unknown
    for (const { noteId } of await db.getAll<{ noteId: string }>(WAITING_NOTES_SQL)) {
      if (signal.aborted) return
      if (sessions.has(noteId) || refused.has(noteId)) continue
      const note = hold(noteId)
      // One note that can't go must not keep the others.
      await note.sendAll().catch((error) => {
        failure = error
      })
      if (note.isRefused()) refused.add(noteId)
      await release(noteId)
    }
    if (failure) throw failure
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
        db.onChange(['items', 'ps_crud', 'bulk_ops', 'note_text_updates'], () => {
          for (const { note } of sessions.values()) {
            void note
              .lookAgain()
              .catch((error) => signal.aborted || onError('looking after a note', error))
          }
          sender.ask()
        }),
      ]
      sender.ask()
    },

    open(noteId) {
      refused.delete(noteId)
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
        keepWithNextSave: note.keepWithNextSave,
        retry: note.retry,
        close() {
          if (!isOpen) return
          isOpen = false
          room.leave()
          // What can't be saved was reported, and is tried again.
          void release(noteId).catch(() => {})
        },
      }
    },

    async flush() {
      for (const { note } of sessions.values()) {
        await note.saveAll()
        await note.sendAll()
      }
      await sender.now()
    },

    async stop() {
      for (const stop of stops) stop()
      live.stop()
      await sender.stop()
      await Promise.allSettled([...sessions.values()].map(({ note }) => note.end()))
      sessions.clear()
    },
  }
}

/** For a screen that shows a note while no account is signed in to the library. */
export function closedNoteText(noteId: string): OpenNoteText {
  const status = noteTextStatus({
    phase: 'unreadable',
    isClosed: true,
    isDeleted: false,
    accessEnd: null,
    isOnline: true,
    couldNotSave: false,
    isWaiting: false,
    isBehind: false,
    refusal: null,
  })
  const snapshot: NoteTextSnapshot = { phase: 'unreadable', status, earlierWords: null }
  return {
    noteId,
    doc: null,
    awareness: null,
    getSnapshot: () => snapshot,
    subscribe: () => () => {},
    flushLocal: () => Promise.reject(new Error('The library is closed.')),
    keepWithNextSave() {},
    retry() {},
    close() {},
  }
}
