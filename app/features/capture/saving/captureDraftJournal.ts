import { activeTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { crashReports } from '@fendles/app/base/reports/crashReports'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type NoteDraft, openNoteDraft } from '@fendles/client/note-text/noteDraft'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'
import { saveCapture } from '@fendles/client/writes/notes/saveCapture'
import { NOTHING_CHOSEN } from '@fendles/client/writes/notes/unfinishedNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { createTurns } from '@fendles/core/values/createTurns'
import { chosenTask } from '../chips/chosenTask'
import { afterCapture } from './afterCapture'
import { isBegun } from './isBegun'
import { noteWithSameLink } from './noteWithSameLink'

/**
 * The new note that the person is writing. The phone keeps it until it is saved or thrown away, so
 * there is nothing to close. Who opens one meanwhile waits for that, and gets another.
 */
export type CaptureDraftJournal = {
  /** Its words, for `NoteOnPage`. They are kept from the first letter. The note will have its id. */
  draft: NoteDraft
  /**
   * Makes it a note, once, and gives its id. `finishTyping` hands over what the editor still holds,
   * and what is being said. Letters that come later still go into the note. When it fails, the words
   * are still the draft's.
   */
  save(options: SaveOptions): Promise<NoteId>
  /**
   * For one that was left while it was blank. The editor may still hold the first words: they become a
   * note, or stay in the draft. Gives whether there were any.
   */
  leaveBlank(options: SaveOptions & { isFinished: boolean }): Promise<boolean>
  /** Throws it away, with what is being said into it. */
  discard(options: { endRecording(): Promise<void> }): Promise<void>
}

type SaveOptions = {
  finishTyping(): Promise<void>
  /** The new note is nothing but a link, which another one has already. */
  onKnownLink?(noteId: string): void
}

const onTasksFailed = (error: unknown) =>
  crashReports.capture(error, { place: 'making tasks of a new note' })

/** By library: a composer that opens again goes on with the same words, down to the last letter. */
const journals = new WeakMap<LibraryClient, CaptureDraftJournal>()
const inTurn = createTurns()

/** Opens the unfinished note, or a new one, once a save that is running has ended. */
export function openCaptureJournal(client: LibraryClient): Promise<CaptureDraftJournal> {
  return inTurn(async () => {
    const journal = journals.get(client) ?? journalOf(client, await openNoteDraft(client))
    journals.set(client, journal)
    return journal
  })
}

function journalOf(client: LibraryClient, draft: NoteDraft): CaptureDraftJournal {
  const { noteId } = draft
  const end = () => {
    if (journals.get(client) === journal) journals.delete(client)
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
  const journal: CaptureDraftJournal = {
    draft,
    save: (options) => inTurn(() => save(options)),
    leaveBlank: ({ isFinished, ...options }) =>
      inTurn(async () => {
        await options.finishTyping()
        if (!isBegun(draft)) {
          // Chosen for a note that was never written, it would stick to the next one.
          draft.choose(NOTHING_CHOSEN)
          return false
        }
        if (isFinished) await save(options)
        return true
      }),
    discard: ({ endRecording }) =>
      inTurn(async () => {
        await endRecording()
        await draft.discard()
        end()
      }),
  }
  return journal
}
