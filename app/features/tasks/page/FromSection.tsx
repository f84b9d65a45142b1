import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import { AppText, Row } from '@fendles/design'
import { ChecklistIcon, NotesKindIcon } from '@fendles/design/glyphs/icons'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { kindMark } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { showsSourceNote } from './showsSourceNote'
import { TaskFendleRow } from './TaskFendleRow'
import { TaskSection } from './TaskSection'
import type { PageTask } from './taskPageReads'
import { type TaskSentence, taskSentence } from './taskSentence'

export function FromSection({ task }: { task: PageTask }) {
  const theme = useTheme()
  const { parentTaskId, parentName, parentOpen, noteId, noteTitle, fendleId } = task
  const hasNote = showsSourceNote(task)
  const sentence = taskSentence(task.noteText, task)
  return (
    <TaskSection title="From">
      {parentTaskId && (
        <Row
          title={parentName ?? ''}
          lead={<ChecklistIcon color={theme.color.secondary} size={icon.row} />}
          trailing={`${parentOpen} open`}
          accessibilityLabel={`Subtask of ${parentName}, ${parentOpen} open`}
          onPress={() => openTask({ id: parentTaskId })}
          chevron
          last={!hasNote && !fendleId}
          testID="task-parent"
        />
      )}
      {hasNote && (
        <>
          <Row
            title={noteTitle}
            lead={<NotesKindIcon color={kindMark(theme, 'note')} size={icon.row} />}
            accessibilityLabel={`Open the note ${noteTitle}`}
            onPress={() => openNote(noteId, { find: task.anchorText ?? undefined })}
            chevron
            last={sentence !== null || !fendleId}
            testID="task-note"
          />
          {sentence && <SentenceBlock sentence={sentence} last={!fendleId} />}
        </>
      )}
      {fendleId && <TaskFendleRow fendleId={fendleId} />}
    </TaskSection>
  )
}

function SentenceBlock({ sentence, last }: { sentence: TaskSentence; last: boolean }) {
  const { ink, secondary, accentSoft, hairlineOnCard } = useTheme().color
  return (
    <View style={styles.sentence}>
      <AppText type="callout" color={secondary}>
        {sentence.kind === 'removed' ? (
          'This text is no longer in the note.'
        ) : (
          <>
            {sentence.before}
            <AppText style={{ color: ink, backgroundColor: accentSoft }}>{sentence.words}</AppText>
            {sentence.after}
          </>
        )}
      </AppText>
      {!last && <RowSeparator color={hairlineOnCard} left={TEXT_LEFT} right={0} />}
    </View>
  )
}

const TEXT_LEFT = layout.gutter + size.rowLead + space.s3

const styles = StyleSheet.create({
  sentence: { paddingLeft: TEXT_LEFT, paddingRight: layout.gutter, paddingBottom: space.s4 },
})
