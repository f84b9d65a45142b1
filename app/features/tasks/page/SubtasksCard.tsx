import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { AddTaskLine } from '@fendles/app/parts/tasks/AddTaskLine'
import type { ConvertedIntoRow } from '@fendles/client/reads/tasks/taskPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import { resolveDisplayTitle } from '@fendles/core/note-titles/displayTitle'
import { offersConvertToNote } from '@fendles/core/tasks/convertToNoteOffer'
import type { ChecklistLine } from '@fendles/core/tasks/lists/taskList'
import { count } from '@fendles/core/wording/count'
import { Row } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { kindMark } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'
import { View } from 'react-native'
import { canBecomeNote } from './canBecomeNote'
import { SubtaskLine } from './SubtaskLine'
import { TaskSection } from './TaskSection'
import { useAddSubtask, useConvertToNote } from './taskPageActions'
import { useConvertedInto } from './taskPageReads'
import { CONVERT_TO_NOTE } from './taskWording'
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
          editOf={(line) => ({ kind: 'added subtask' as const, id: task.id, ...line })}
          onAdd={addSubtask}
          onFocus={keepOnPage.begin}
          onBlur={() => keepOnPage.end(false)}
          last={note === null && !offersNote}
          testID="add-subtask"
        />
      )}
      {offersNote && <ConvertOffer subtasks={lines.length} onConvert={() => convert(task.id)} />}
      {note && <ConvertedInto note={note} />}
    </TaskSection>
  )
}

function ConvertOffer({ subtasks, onConvert }: { subtasks: number; onConvert(): void }) {
  const { accent, accentSoft } = useTheme().color
  const wording = `${count(subtasks, 'subtask')} read better in a note`
  return (
    <View style={{ backgroundColor: accentSoft }}>
      <Row
        title={CONVERT_TO_NOTE}
        titleColor={accent}
        fact={wording}
        lead={<NotesKindIcon color={accent} size={icon.row} />}
        accessibilityLabel={`${wording}. ${CONVERT_TO_NOTE}`}
        onPress={onConvert}
        chevron
        last
      />
    </View>
  )
}

/** A link to the note that the task's checklist was turned into. */
function ConvertedInto({ note }: { note: ConvertedIntoRow }) {
  const theme = useTheme()
  const title = resolveDisplayTitle(note).text
  const progress = note.total > 0 ? `${note.done} of ${note.total} done` : undefined
  return (
    <Row
      title={title}
      lead={<NotesKindIcon color={kindMark(theme, 'note')} size={icon.row} />}
      trailing={progress}
      accessibilityLabel={['Now a note', title, progress].filter(Boolean).join(', ')}
      onPress={() => openNote(note.noteId)}
      chevron
      last
    />
  )
}
