import { activeTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { appLog } from '@fendles/app/base/frame/appLog'
import { crashReports } from '@fendles/app/base/reports/crashReports'
import type { LibraryReader } from '@fendles/client/database/port'
import { recoverRecordings } from '@fendles/client/files/recoverRecordings'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type NoteDraft, openNoteDraft } from '@fendles/client/note-text/noteDraft'
import { findSavedNoteForLink } from '@fendles/client/reads/notes/savedNoteForLink'
import { type NoteTexts, textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { saveCapture } from '@fendles/client/writes/notes/saveCapture'
import { NOTHING_CHOSEN } from '@fendles/client/writes/notes/unfinishedNote'
import { attachmentPath, soundPath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { chosenTask } from '../chips/chosenTask'
import { afterCapture } from './afterCapture'
import { isBegun } from './isBegun'

/** The new note that the person is writing. Stored on the device until it is saved or discarded. */
export type CaptureDraft = {
  /** The saved note will have the draft's id. */
  draft: NoteDraft
  /**
   * Saves the draft as a note and returns its id. A second call doesn't create another note.
   * `finishTyping` must hand over the text that the editor still holds and end a running recording.
   * Text typed after that is added to the saved note. If saving fails, the text stays in the draft.
   */
  save(options: SaveOptions): Promise<NoteId>
  /**
   * Call this if the draft seemed blank when the person left it, because the editor may still hold
   * the first letters. Saves them as a note if `isFinished`, otherwise in the draft. Returns false
   * if the draft really is blank.
   */
  leaveBlank(options: SaveOptions & { isFinished: boolean }): Promise<boolean>
  discard(options: { endRecording(): Promise<void> }): Promise<void>
}

type SaveOptions = {
  finishTyping(): Promise<void>
  /** Called if the new note contains only a link that an existing note already has. */
  onKnownLink?(existingNoteId: string): void
}

const onNotRemoved = (error: unknown) =>
  appLog.warn('capture.remove_file', { cause: String(error) })

const onTasksFailed = (error: unknown) =>
  crashReports.capture(error, { place: 'making tasks of a new note' })

/** The draft of each library, so that a reopened composer continues with exactly the same text. */
const captureDrafts = new WeakMap<LibraryClient, CaptureDraft>()
const inTurn = createSerialQueue()

/** Opens the unfinished note, or a new one. Waits for a running save. */
export function openCaptureDraft(client: LibraryClient): Promise<CaptureDraft> {
  return inTurn(async () => {
    const captureDraft = captureDrafts.get(client) ?? (await openDraft(client))
    captureDrafts.set(client, captureDraft)
    return captureDraft
  })
}

async function openDraft(client: LibraryClient): Promise<CaptureDraft> {
  // The person sees a recording that was interrupted when the app was killed before they decide what to do with the note.
  await recoverRecordings(client).catch((error) =>
    appLog.warn('capture.recover_recordings', { cause: String(error) }),
  )
  return captureDraftOf(client, await openNoteDraft(client))
}

function captureDraftOf(client: LibraryClient, draft: NoteDraft): CaptureDraft {
  const { noteId } = draft
  const end = () => {
    if (captureDrafts.get(client) === captureDraft) captureDrafts.delete(client)
  }
  async function save({ finishTyping, onKnownLink }: SaveOptions): Promise<NoteId> {
    const startedAt = Date.now()
    await finishTyping()
    await draft.flushLocal()
    const task = chosenTask(draft, activeTimezone())
    const sameLink = await noteWithSameLink(client.db, textsOf(draft.doc))
    const isNew = await client.write(saveCapture, { noteId, task, onTasksFailed })
    end()
    if (!isNew) return noteId
    const kind = task ? 'task' : 'note'
    await afterCapture(client, { kind, noteId, startedAt, texts: textsOf(draft.doc) })
    if (sameLink) onKnownLink?.(sameLink)
    return noteId
  }
  const captureDraft: CaptureDraft = {
    draft,
    save: (options) => inTurn(() => save(options)),
    leaveBlank: ({ isFinished, ...options }) =>
      inTurn(async () => {
        await options.finishTyping()
        if (!isBegun(draft)) {
          // Otherwise the choices for this empty note would apply to the next one.
          draft.choose(NOTHING_CHOSEN)
          return false
        }
        if (isFinished) await save(options)
        return true
      }),
    discard: ({ endRecording }) =>
      inTurn(async () => {
        await endRecording()
        const paths = [
          ...draft.getFiles().map(attachmentPath),
          ...draft.getRecordings().map(({ recordingId }) => soundPath(recordingId)),
        ]
        await draft.discard()
        end()
        // The files of a note that was saved in the meantime, such as in another window, are still needed.
        if (await client.db.get(Sql`SELECT 1 FROM items WHERE id = ?`, [noteId])) return
        for (const path of paths) await client.files.remove(path).catch(onNotRemoved)
      }),
  }
  return captureDraft
}

/** If a new note contains only a link, the id of another note with the same link. */
async function noteWithSameLink(
  db: LibraryReader,
  { title, body }: NoteTexts,
): Promise<string | null> {
  const text = `${title} ${body}`.trim()
  if (!/^https?:\/\/\S+$/i.test(text)) return null
  return (await findSavedNoteForLink(db, text))?.id ?? null
}
