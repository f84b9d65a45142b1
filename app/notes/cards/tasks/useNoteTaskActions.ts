import {
  makeCheckboxes,
  undoMakeCheckboxes,
} from '@fendles/client/writes/checklists/makeCheckboxes'
import {
  answerNoteDateQuestion,
  undoNoteDateAnswer,
} from '@fendles/client/writes/checklists/noteDateAnswer'
import { addTaskToNote } from '@fendles/client/writes/checklists/taskInNote'
import { setSubNoteDone } from '@fendles/client/writes/tasks/setSubNoteDone'
import { resetChecklistTask, undoTaskStateChanges } from '@fendles/client/writes/tasks/taskActions'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { useActiveTimezone } from '../../../dates/useActiveTimezone'
import { appLog } from '../../../frame/appLog'
import { showMessage } from '../../../frame/appMessage'
import { useClient } from '../../../library/useClient'
import { showTick } from '../../../tasks/freshTicks'
import { tellNotSaved, tellWithUndo } from '../../../tasks/taskActions'
import { unfold } from '../../../tasks/unfolded'
import { runWithUndo } from '../../runWithUndo'

/** What can be done with the tasks of a note, but for what every list of tasks does. */
export function useNoteTaskActions(noteId: string) {
  const client = useClient()
  const zone = useActiveTimezone()

  return {
    /** Writes the task into the note. Says whether that was done. */
    async add(name: string): Promise<boolean> {
      try {
        const listId = await client.write(addTaskToNote, { noteId, name })
        if (listId) unfold(listId)
        return true
      } catch (error) {
        appLog.error('note_tasks.add', { cause: String(error) })
        showMessage({ kind: 'failure', text: failure({ verb: 'add', object: 'that task' }) })
        return false
      }
    },

    /** Opens a checklist again, with all its lines. */
    async reset({ id, text }: { id: string; text: string }): Promise<void> {
      try {
        const changes = await client.write(resetChecklistTask, id)
        if (changes.length === 0) return
        tellWithUndo({
          text: receipt({ did: `${text} reset` }),
          what: 'undo_reset',
          undo: () => client.write(undoTaskStateChanges, changes),
        })
      } catch (error) {
        appLog.error('note_tasks.reset', { cause: String(error) })
        showMessage({ kind: 'failure', text: failure({ verb: 'reset', object: 'this list' }) })
      }
    },

    async tickSubNote(subNoteId: string, done: boolean): Promise<void> {
      const shown = showTick(subNoteId, done)
      try {
        await client.write(setSubNoteDone, subNoteId, { done })
        shown.settle()
      } catch (error) {
        shown.takeBack()
        tellNotSaved('tick_sub_note', error)
      }
    },

    /** The note's own date goes to this task, or to none. */
    async giveDate(task: { id: string; title: string } | null): Promise<void> {
      await runWithUndo({
        write: () =>
          client.write(answerNoteDateQuestion, { noteId, taskId: task?.id ?? null, zone }),
        undo: (answer) => client.write(undoNoteDateAnswer, answer, zone),
        did: task ? receipt({ did: 'Date moved', to: task.title }) : 'Date cleared',
        failed: failure({ verb: 'save', object: 'that' }),
      })
    },

    async makeCheckboxes(taskIds: readonly string[]): Promise<void> {
      const made = await runWithUndo({
        write: () => client.write(makeCheckboxes, { noteId, taskIds }),
        async undo(boxes) {
          if (!(await client.write(undoMakeCheckboxes, boxes))) throw new Error('Nothing to undo.')
        },
        did: `Made ${count(taskIds.length, 'checkbox')}`,
        failed: failure({ verb: 'make', object: 'these checkboxes' }),
      })
      // Its lines were rows of their own, and stay in sight.
      const listId = made?.tasks[0]?.listId
      if (listId) unfold(listId)
    },
  }
}
