import { showMessage } from '@fendles/app/base/frame/appMessage'
import { tellWithUndo } from '@fendles/app/base/frame/changeWithMessage'
import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteEditorHandle, SelectedText } from '@fendles/app/parts/editor/NoteOnPage'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import {
  makeSelectionTasks,
  undoSelectionTasks,
} from '@fendles/client/writes/checklists/selectionTasks'
import { ChangedSinceError } from '@fendles/client/writes/notes/notePageRuleError'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import type { RefObject } from 'react'

/** Creates a task for each selected line of a note. */
export function useSelectionTask(noteId: NoteId, editor: RefObject<NoteEditorHandle | null>) {
  const client = useClient()

  async function makeTasks({ start, text, spot }: SelectedText) {
    // The task is linked to the selected words, so they must be saved first.
    await editor.current?.save()
    const [note] = await readOnce(client.db, noteTextRead(noteId))
    // While the note was being saved, other people may have inserted text before the selection.
    const from = editor.current?.offsetOf(spot) ?? start
    const body = note?.content ?? ''
    if (!body.startsWith(text, from)) throw new ChangedSinceError()
    return client.write(makeSelectionTasks, { noteId, body, from, to: from + text.length })
  }

  return async (): Promise<void> => {
    const selected = editor.current?.selection()
    if (!selected?.text.trim()) {
      showMessage({ kind: 'failure', text: failure({ verb: 'make', object: 'a task' }) })
      return
    }
    const making = makeTasks(selected)
    const failed = failure({ verb: 'make', object: 'that a task' })
    if (!(await succeedsOrShowsError(making, failed))) return
    const { created, existing } = await making
    const [first] = existing
    if (created.length > 0) {
      tellWithUndo({
        did: created.length === 1 ? 'Added as a task' : `Added as ${created.length} tasks`,
        undo: () => client.write(undoSelectionTasks, created),
      })
    } else if (first) {
      const open = { label: 'Open', onPress: () => openTask({ id: first }) }
      showMessage({ kind: 'receipt', text: 'That’s a task already', action: open })
    }
  }
}
