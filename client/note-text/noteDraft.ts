import { keepsDays } from '@fendles/core/dates/phrases/keepsDays'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { hasContent } from '@fendles/core/note-text/hasContent'
import { Sql } from '@fendles/core/schema/sql'
import { createListeners } from '@fendles/core/values/createListeners'
import type * as Y from 'yjs'
import { createPacedWork, TYPING_PACE } from '../sync/pacedWork'
import { backUpTyping, deleteBackup, rememberSaved } from '../writes/backUpTyping'
import { addFile, releaseFile } from '../writes/files/addFile'
import { changeNoteText, saveNoteTitle } from '../writes/note-document/changeNoteText'
import { documentOf, type NoteTexts, textsOf } from '../writes/note-document/storedDocument'
import {
  type DraftChoice,
  type DraftContent,
  type DraftFile,
  type DraftRecording,
  filesOf,
  NOTHING_CHOSEN,
  noteFromTexts,
  readUnfinishedNote,
  removeUnfinishedNote,
  serializeUnfinishedNote,
  setUnreadableNoteAside,
  UNFINISHED_NOTE_NAME,
  UnreadableDraftError,
  writeUnfinishedNote,
} from '../writes/notes/unfinishedNote'
import { forgetRecordingDraft } from '../writes/recordings/recordingDrafts'
import { saveRecording } from '../writes/recordings/saveRecording'
import type { WriteContext } from '../writes/runWrite'
import type { WritableLibrary } from '../writes/writableLibrary'
import { NOTHING_SPECIAL, noteTextStatus } from './noteTextStatus'
import type { OpenNoteText } from './noteTexts'
import { TypingNotSavedError } from './typingNotSavedError'

/**
 * The unsaved new note. Its text is stored on the device from the first letter. Typing that arrives
 * after the note was saved is added to the saved note.
 */
export type NoteDraft = Omit<OpenNoteText, 'doc' | 'awareness' | 'close'> & {
  doc: Y.Doc
  getFiles(): readonly DraftFile[]
  setFiles(files: readonly DraftFile[]): void
  getRecordings(): readonly DraftRecording[]
  setRecordings(recordings: readonly DraftRecording[]): void
  getChoice(): DraftChoice
  choose(part: Partial<DraftChoice>): void
  /** The title, or the first line of a note without one. */
  getFirstLine(): string
  /** When a date like "tomorrow" was written in the first line, in milliseconds since 1970. */
  getWrittenAt(): number
  /** Deletes the draft, and ignores typing that still arrives. */
  discard(): Promise<void>
}

export type LibraryWithDraft = WritableLibrary & {
  saveBeforeClosing(save: () => Promise<void>): () => void
  onError(context: string, error: unknown): void
}

const EMPTY_DRAFT: DraftContent = {
  title: '',
  body: '',
  files: [],
  recordings: [],
  choice: NOTHING_CHOSEN,
  writtenAt: 0,
}

/**
 * Opens the unsaved note, or starts a new one. Only open it once at a time, because two drafts would overwrite
 * each other. If the stored note can't be read, this fails and sets it aside, so the next call starts a new one.
 */
export async function openNoteDraft(client: LibraryWithDraft): Promise<NoteDraft> {
  const unfinished = await readUnfinishedNote(client.db).catch(async (error) => {
    if (error instanceof UnreadableDraftError) await client.write(setUnreadableNoteAside)
    throw error
  })
  const noteId = unfinished?.noteId ?? newId()
  let saved: DraftContent = unfinished ?? EMPTY_DRAFT
  rememberSaved(client.db, UNFINISHED_NOTE_NAME, wordsOf(saved))
  let { files, recordings, choice, writtenAt } = saved
  const doc = documentOf([initialNoteState(saved)])
  let firstLine = firstLineOf(saved)
  const { subscribe, tell } = createListeners()
  let isSaved = true
  let isDiscarded = false
  let cancelSaveBeforeClosing = () => {}

  async function save(): Promise<void> {
    isSaved = true // Changes during the save set this to false again.
    try {
      if (isDiscarded) {
        await client.write(removeUnfinishedNote, noteId)
        return deleteBackup(client, UNFINISHED_NOTE_NAME)
      }
      saved = await client.write(async (ctx: WriteContext) => {
        // Read the text only now, because the person may have continued typing while this waited for other writes.
        const content = readContent()
        rememberSaved(client.db, UNFINISHED_NOTE_NAME, wordsOf(content))
        await saveContent(ctx, noteId, content, saved)
        return content
      })
      if (!isSaved) return
      cancelSaveBeforeClosing()
      deleteBackup(client, UNFINISHED_NOTE_NAME)
    } catch (error) {
      isSaved = false
      if (client.phase === 'closed') void saver.stop()
      else if (!saver.isFailing()) client.onError('saving the unfinished note', error)
      throw error
    }
  }

  const saver = createPacedWork(save, { ...TYPING_PACE, onEnd: publish })
  let snapshot = read()

  const readContent = (): DraftContent => ({
    ...textsOf(doc),
    files,
    recordings,
    choice,
    writtenAt,
  })

  function changed(): void {
    if (isDiscarded) return
    isSaved = false
    const text = serializeUnfinishedNote({ noteId, ...readContent() })
    backUpTyping(client, { name: UNFINISHED_NOTE_NAME, text })
    cancelSaveBeforeClosing = client.saveBeforeClosing(flushLocal)
    saver.ask()
  }
  doc.on('update', () => {
    const line = firstLineOf(textsOf(doc))
    if (line !== firstLine && !keepsDays(firstLine, line, new Date())) writtenAt = Date.now()
    firstLine = line
    changed()
  })

  function read() {
    const status = noteTextStatus({ ...NOTHING_SPECIAL, couldNotSave: saver.isFailing() })
    return { phase: 'ready', status, newerText: null, edition: 0 } as const
  }

  function publish(): void {
    if (saver.isFailing() === (snapshot.status.badge === 'cannot_save')) return
    snapshot = read()
    tell()
  }

  async function flushLocal(): Promise<void> {
    try {
      while (!isSaved || saver.isRunning()) await saver.now()
    } catch (error) {
      throw new TypingNotSavedError(error)
    }
  }

  return {
    noteId,
    doc,
    getSnapshot: () => snapshot,
    subscribe,
    getFiles: () => files,
    setFiles(next) {
      files = next
      changed()
      tell()
    },
    getRecordings: () => recordings,
    setRecordings(next) {
      recordings = next
      changed()
      tell()
    },
    getChoice: () => choice,
    choose(part) {
      choice = { ...choice, ...part }
      changed()
      tell()
    },
    getFirstLine: () => firstLine,
    getWrittenAt: () => writtenAt,
    flushLocal,
    retry: saver.tryAgain,
    async discard() {
      isDiscarded = true
      isSaved = false
      backUpTyping(client, { name: UNFINISHED_NOTE_NAME, text: null })
      try {
        await flushLocal()
      } catch (error) {
        // The draft couldn't be deleted, so it accepts changes again.
        isDiscarded = false
        throw error
      }
    },
  }
}

/** Identifies a version of the draft, also after it has become a note. */
export const wordsOf = ({ title, body }: NoteTexts) => `${title}\n${body}`

function firstLineOf({ title, body }: NoteTexts): string {
  return title.trim() || (body.trim().split('\n')[0] ?? '')
}

/** If the draft has become a note by then, changes that note. `earlier` is what was saved before. */
export async function saveContent(
  ctx: WriteContext,
  noteId: NoteId,
  content: DraftContent,
  earlier: DraftContent,
): Promise<void> {
  const note = await ctx.tx.get<{ deletedAt: string | null }>(
    Sql`SELECT deleted_at AS deletedAt FROM items WHERE id = ?`,
    [noteId],
  )
  if (note) {
    if (note.deletedAt === null) await changeSavedNote(ctx, noteId, content, earlier)
    return
  }
  const recordings = [...content.recordings, ...(await recoveredSince(ctx, noteId, earlier))]
  const unfinished = { noteId, ...content, recordings }
  if (isEmptyDraft(unfinished)) return removeUnfinishedNote(ctx, noteId)
  await writeUnfinishedNote(ctx, unfinished)
  // The stored draft now contains the recordings, so they needn't be recovered after a crash.
  for (const { recordingId } of content.recordings) await forgetRecordingDraft(ctx, recordingId)
}

/**
 * Finds recordings that were added to the stored draft while it was open, such as one recovered after a crash. Saving
 * the draft must not overwrite them.
 */
async function recoveredSince(
  { tx }: WriteContext,
  noteId: NoteId,
  earlier: DraftContent,
): Promise<DraftRecording[]> {
  const stored = await readUnfinishedNote(tx)
  if (stored?.noteId !== noteId) return []
  const earlierIds = new Set(earlier.recordings.map(({ recordingId }) => recordingId))
  return stored.recordings.filter(({ recordingId }) => !earlierIds.has(recordingId))
}

/** Changes the saved note, because the editor may send the last changes after the draft has become a note. */
async function changeSavedNote(
  ctx: WriteContext,
  noteId: NoteId,
  content: DraftContent,
  earlier: DraftContent,
): Promise<void> {
  const [after, before] = [noteFromTexts(content), noteFromTexts(earlier)]
  if (after.content !== before.content) {
    await changeNoteText(ctx, { noteId, content: after.content, base: before.content })
  }
  if (after.title !== before.title) await saveNoteTitle(ctx, { noteId, title: after.title })
  const savedFiles = new Map(earlier.files.map((file) => [file.id, file]))
  for (const file of filesOf(content)) {
    const saved = savedFiles.get(file.id)
    if (!saved) await addFile(ctx, { ...file, noteId })
    else if (saved.isComing && !file.isComing) await releaseFile(ctx, { ...file, noteId })
  }
  const savedRecordings = new Set(earlier.recordings.map(({ recordingId }) => recordingId))
  for (const recording of content.recordings) {
    if (!savedRecordings.has(recording.recordingId))
      await saveRecording(ctx, { ...recording, noteId })
  }
}

/** Ignores inline files, because `hasContent` already finds their links in the text. */
export function isEmptyDraft(content: Omit<DraftContent, 'choice' | 'writtenAt'>): boolean {
  const hasFiles = content.files.some(({ inline }) => !inline)
  return !hasContent(content) && !hasFiles && content.recordings.length === 0
}
