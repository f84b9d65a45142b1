import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { AddTaskLine } from '@fendles/app/parts/tasks/AddTaskLine'
import type { ThingId } from '@fendles/core/ids/recordId'
import { offersConvertToNote } from '@fendles/core/tasks/convertToNoteOffer'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { ConvertedInto } from './ConvertedInto'
import { ConvertOffer } from './ConvertOffer'
import { canBecomeNote } from './canBecomeNote'
import { SubtaskLine } from './SubtaskLine'
import { TaskSection } from './TaskSection'
import { useAddSubtask, useConvertToNote } from './taskPageActions'
import { useConvertedInto } from './taskPageReads'
import { useKeepOnPage } from './useKeptTask'

type Props = { task: { id: ThingId; text: string }; lines: readonly ChecklistLine[] }

export function SubtasksCard({ task, lines }: Props) {
  const note = useConvertedInto(task.id)
  const convert = useConvertToNote()
  const addSubtask = useAddSubtask()
  const keepOnPage = useKeepOnPage(task.id)
  const isOnlyNote = note !== null && lines.length === 0
  const offersNote = offersConvertToNote(lines.length) && canBecomeNote(lines)
  return (
    <TaskSection title="Subtasks">
      {lines.map((line) => (
        <SubtaskLine key={line.key} line={line} taskName={task.text} />
      ))}
      {!isOnlyNote && (
        <AddTaskLine
          label="Add a subtask"
          editOf={(text) => ({ kind: 'new subtask', id: task.id, text })}
          onAdd={(name) => addSubtask(task.id, name)}
          onFocus={keepOnPage.begin}
          onBlur={() => keepOnPage.end(false)}
          last={note === null && !offersNote}
          testID="add-subtask"
        />
      )}
      {offersNote && <ConvertOffer count={lines.length} onConvert={() => convert(task.id)} />}
      {note && <ConvertedInto note={note} onOpen={() => openNote(note.noteId)} />}
    </TaskSection>
  )
}
