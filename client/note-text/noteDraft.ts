import { newId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import type * as Y from 'yjs'
import type { LibraryClient } from '../library/libraryClient'
import type { WriteContext } from '../writes/runWrite'
import { changeNoteWords, saveNoteTitle } from './changeNoteWords'
import { NOTHING_SPECIAL, noteTextStatus } from './noteTextStatus'
import type { OpenNoteText } from './noteTexts'
import { createPacedWork, TYPING_PACE } from './pacedWork'
import { documentOf, type NoteWords, wordsOf } from './storedDocument'
import {
  noteFromWords,
  readUnfinishedNote,
  removeUnfinishedNote,
  setUnreadableNoteAside,
  UnreadableDraftError,
  writeUnfinishedNote,
} from './unfinishedNote'

/**
 * The words of the unfinished note, to show and to change. The device keeps them from the first
 * letter. Words that come after it was saved go into the note.
 */
export type NoteDraft = Omit<OpenNoteText, 'doc' | 'awareness' | 'keepWithNextSave' | 'close'> & {
  doc: Y.Doc
  /** Throws the words away, and what still comes. */
  discard(): Promise<void>
}

const NO_WORDS: NoteWords = { title: '', body: '' }

/** The unfinished note, or a new one. Have it open once at a time: two would not know of each other. */
export async function openNoteDraft(
  client: Pick<LibraryClient, 'db' | 'phase' | 'write'>,
): Promise<NoteDraft> {
  const unfinished = await readUnfinishedNote(client.db).catch(async (error) => {
    if (error instanceof UnreadableDraftError) await client.write(setUnreadableNoteAside)
    throw error
  })
  const noteId = unfinished?.noteId ?? newId()
  let kept: NoteWords = unfinished ?? NO_WORDS
  const doc = documentOf([initialNoteState(kept)])
  const listeners = new Set<{ notify: () => void }>()
  let isKept = true
  let isDiscarded = false

  async function keep(): Promise<void> {
    isKept = true
    try {
      if (isDiscarded) return await client.write(removeUnfinishedNote, noteId)
      kept = await client.write(async (ctx: WriteContext) => {
        // Only now: the write may have waited for others, while the person went on typing.
        const words = wordsOf(doc)
        await keepWords(ctx, noteId, words, kept)
        return words
      })
    } catch (error) {
      isKept = false
      if (client.phase === 'closed') void keeper.stop()
      throw error
    }
  }

  const keeper = createPacedWork(keep, { ...TYPING_PACE, onEnd: publish })
  let snapshot = read()

  doc.on('update', () => {
    if (isDiscarded) return
    isKept = false
    keeper.ask()
  })

  function read() {
    const status = noteTextStatus({ ...NOTHING_SPECIAL, couldNotSave: keeper.isFailing() })
    return { phase: 'ready', status, earlierWords: null } as const
  }

  function publish(): void {
    if (keeper.isFailing() === (snapshot.status.badge === 'cannot_save')) return
    snapshot = read()
    for (const { notify } of [...listeners]) notify()
  }

  async function flushLocal(): Promise<void> {
    while (!isKept || keeper.isRunning()) await keeper.now()
  }

  return {
    noteId,
    doc,
    getSnapshot: () => snapshot,
    subscribe(listener) {
      const entry = { notify: listener }
      listeners.add(entry)
      return () => listeners.delete(entry)
    },
    flushLocal,
    retry: keeper.tryAgain,
    async discard() {
      isDiscarded = true
      isKept = false
      try {
        await flushLocal()
      } catch (error) {
        // The words are still there, so they go on.
        isDiscarded = false
        throw error
      }
    },
  }
}

async function keepWords(
  ctx: WriteContext,
  noteId: string,
  words: NoteWords,
  earlier: NoteWords,
): Promise<void> {
  const note = await ctx.tx.get<{ deletedAt: string | null }>(
    'SELECT deleted_at AS deletedAt FROM items WHERE id = ?',
    [noteId],
  )
  if (note) {
    if (note.deletedAt === null) await changeSavedNote(ctx, noteId, words, earlier)
  } else if (isBlank(words)) {
    await removeUnfinishedNote(ctx, noteId)
  } else {
    await writeUnfinishedNote(ctx, { noteId, ...words })
  }
}

/** The editor hands over its last letters a moment after the person pressed "Save". */
async function changeSavedNote(
  ctx: WriteContext,
  noteId: string,
  words: NoteWords,
  earlier: NoteWords,
): Promise<void> {
  const [now, before] = [noteFromWords(words), noteFromWords(earlier)]
  if (now.content !== before.content) {
    await changeNoteWords(ctx, { noteId, content: now.content, base: before.content })
  }
  if (now.title !== before.title) await saveNoteTitle(ctx, { noteId, title: now.title })
}

function isBlank({ title, body }: NoteWords): boolean {
  return title.trim() === '' && body.trim() === ''
}
