import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useIsMounted } from '@fendles/app/base/frame/useIsMounted'
import { AccountChangedError } from '@fendles/app/base/library/phoneClient'
import { useClient } from '@fendles/app/base/library/useClient'
import { printPage } from '@fendles/app/base/platform/printPage'
import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import { startRecipeReading } from '@fendles/app/parts/recipes/startRecipeReading'
import type { NoteRecorder } from '@fendles/app/parts/voice/createNoteRecorder'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { showAlert } from '@fendles/design/menus/showAlert'
import { type RefObject, useRef, useState } from 'react'
import { duplicateSavedNote } from './duplicateSavedNote'
import { exportSavedNote } from './exportSavedNote'
import { noteActionFailure } from './noteActionFailure'
import { type PreparedNote, prepareSavedNote, type ServerWork } from './prepareSavedNote'
import { printableNote } from './printableNote'

type SavedNoteAction = {
  /** Shown on the page while the action runs. */
  busy: string
  /** The title of the error message. */
  failed: string
  serverWork: ServerWork | null
  run(note: PreparedNote): Promise<void>
}

export type SavedNoteActions = {
  /** The text of the action that is running. Null if there is none. */
  busy: string | null
  duplicate(): void
  readAsRecipe(): void
  exportNote(): void
  /** Null if this device can't print. */
  print: (() => void) | null
}

/** Actions in the note's menu that need the whole saved note. Only one runs at a time. */
export function useSavedNoteActions(
  noteId: NoteId,
  editor: RefObject<NoteEditorHandle | null>,
  recorder: Pick<NoteRecorder, 'finish'>,
): SavedNoteActions {
  const client = useClient()
  const [busy, setBusy] = useState<string | null>(null)
  const isRunning = useRef(false)
  const isShown = useIsMounted()

  // While the note is still opening, there is no typed text to save.
  const flush = async () => editor.current?.finish()

  async function start({ run, serverWork, ...wording }: SavedNoteAction): Promise<void> {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(wording.busy)
    try {
      // What was said so far belongs to the note that the server works on.
      if (serverWork) await recorder.finish()
      await run(await prepareSavedNote(client, { noteId, flush, serverWork }))
    } catch (error) {
      if (isShown.current && !(error instanceof AccountChangedError)) {
        showAlert({ title: wording.failed, message: noteActionFailure(error) })
      }
    }
    isRunning.current = false
    setBusy(null)
  }

  async function duplicate(note: PreparedNote): Promise<void> {
    const { id, isHere } = await duplicateSavedNote(client, noteId, note)
    if (!isShown.current) return
    if (isHere) openNote(id)
    else showAlert(ON_ITS_WAY)
  }

  return {
    busy,
    duplicate: () =>
      void start({
        busy: 'Copying note…',
        failed: 'Could not duplicate note',
        serverWork: 'duplicating or exporting',
        run: duplicate,
      }),
    readAsRecipe: () =>
      void start({
        busy: 'Asking for the recipe…',
        failed: 'Could not read the recipe',
        serverWork: 'reading the recipe',
        run: () => startRecipeReading(client, noteId),
      }),
    exportNote: () =>
      void start({
        busy: 'Preparing export…',
        failed: 'Could not export note',
        serverWork: 'duplicating or exporting',
        run: (note) => exportSavedNote(client, { id: noteId, name: displayTitleOf(note) }),
      }),
    print:
      printPage &&
      (() =>
        void start({
          busy: 'Preparing print…',
          failed: 'Could not print note',
          serverWork: null,
          run: async ({ title, content }) => printPage?.(printableNote(title, content)),
        })),
  }
}

const ON_ITS_WAY = {
  title: 'Copy saved',
  message: 'Your copy is saved on the server. It will appear when this phone finishes downloading.',
}
