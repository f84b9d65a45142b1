import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import * as Y from 'yjs'
import { z } from 'zod'
import { readDeviceState, removeClientState, writeClientState } from '../database/clientState'
import type { LibraryReader } from '../database/port'
import type { LibraryClient } from '../library/libraryClient'
import type { WriteContext } from '../writes/runWrite'
import { NOTHING_SPECIAL, noteTextStatus } from './noteTextStatus'
import type { OpenNoteText } from './noteTexts'
import { createPacedWork } from './pacedWork'
import { documentOf, type NoteWords, wordsOf } from './storedDocument'

const storedDraftSchema = z.object({
  /** The document, as base64. */
  state: z.string(),
  /** The words that it began with, such as those of a template or a share. */
  start: z.object({ title: z.string(), body: z.string() }),
})

/** The words of a note that isn't saved yet. The device keeps them until it is, or they are discarded. */
export type NoteDraft = Omit<OpenNoteText, 'doc' | 'keepWithNextSave' | 'close'> & {
  doc: Y.Doc
  /** An earlier run of the app left words that no note has. */
  hasResumedWords: boolean
  /** Saves the last words, or fails with what keeps them from being saved. */
  close(): Promise<void>
}

const nameOf = (noteId: string) => `new-note-draft:${noteId}`
const NO_WORDS: NoteWords = { title: '', body: '' }
const PACE = { restMs: 100, retryFirstMs: 1000, retryMaxMs: 1000 }

/** `noteId` is that of the note to be. */
export async function openNoteDraft(
  client: Pick<LibraryClient, 'db' | 'write'>,
  noteId: string,
  start: NoteWords = NO_WORDS,
): Promise<NoteDraft> {
  const stored = await readDraft(client.db, noteId)
  const doc = documentOf([stored ? bytesOfBase64(stored.state) : initialNoteState(start)])
  const startWords = stored?.start ?? start
  const listeners = new Set<{ notify: () => void }>()
  let isSaved = true

  const saver = createPacedWork(
    async () => {
      isSaved = true
      try {
        const state = base64OfBytes(Y.encodeStateAsUpdate(doc))
        await client.write(saveDraft, noteId, JSON.stringify({ state, start: startWords }))
      } catch (error) {
        isSaved = false
        throw error
      }
    },
    { ...PACE, onEnd: publish },
  )

  let snapshot = read()

  function onChange(): void {
    isSaved = false
    saver.ask()
  }
  doc.on('update', onChange)

  function read() {
    const status = noteTextStatus({ ...NOTHING_SPECIAL, couldNotSave: saver.isFailing() })
    return { phase: 'ready', status, earlierWords: null } as const
  }

  function publish(): void {
    if (saver.isFailing() === (snapshot.status.badge === 'cannot_save')) return
    snapshot = read()
    for (const { notify } of [...listeners]) notify()
  }

  async function flushLocal(): Promise<void> {
    while (!isSaved || saver.isRunning()) await saver.now()
  }

  return {
    noteId,
    doc,
    awareness: null,
    hasResumedWords: JSON.stringify(wordsOf(doc)) !== JSON.stringify(startWords),
    getSnapshot: () => snapshot,
    subscribe(listener) {
      const entry = { notify: listener }
      listeners.add(entry)
      return () => listeners.delete(entry)
    },
    flushLocal,
    retry: saver.tryAgain,
    async close() {
      await flushLocal()
      doc.off('update', onChange)
      await saver.stop()
    },
  }
}

/** Once the note is saved, late words of its draft must not come back as another one. */
async function saveDraft({ tx }: WriteContext, noteId: string, draft: string): Promise<void> {
  const isNote = await tx.get('SELECT 1 FROM items WHERE id = ?', [noteId])
  if (!isNote) await writeClientState(tx, nameOf(noteId), draft)
}

/** Belongs into the write that saves the note, or that discards the draft. */
export function endNoteDraft({ tx }: WriteContext, noteId: string): Promise<void> {
  return removeClientState(tx, nameOf(noteId))
}

/** Null without a draft. */
export async function readDraftWords(db: LibraryReader, noteId: string): Promise<NoteWords | null> {
  const stored = await readDraft(db, noteId)
  return stored && wordsOf(documentOf([bytesOfBase64(stored.state)]))
}

async function readDraft(db: LibraryReader, noteId: string) {
  const text = await readDeviceState(db, nameOf(noteId))
  return text === null ? null : storedDraftSchema.parse(JSON.parse(text))
}
