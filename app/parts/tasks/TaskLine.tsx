import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { RowWording } from '@fendles/core/tasks/rowDayWording'
import type { TaskState } from '@fendles/core/tasks/tickPlan'
import { spoken } from '@fendles/core/wording/spoken'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useListSelecting } from '@fendles/design/selection/listSelectionContext'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useShowsDone } from './freshTicks'
import { OnFirstLine } from './OnFirstLine'
import { TaskBox } from './TaskBox'

type Props = {
  task: { id: ThingId | NoteId; state: TaskState }
  title: string
  /** The title with highlighted parts. */
  drawnTitle?: ReactNode
  about?: string | null
  /** When the task is due, at the end of the line. */
  right: RowWording | null
  isInChecklist?: boolean
  last: boolean
  onToggle(done: boolean): void
  onOpen(): void
  /** Additional controls, each in `AtLineEnd`. */
  children?: ReactNode
}

export function TaskLine(props: Props) {
  const { task, title, drawnTitle = title, about, right, isInChecklist = false, last } = props
  const { color } = useTheme()
  const heldPress = useRowMenuPress()
  const done = useShowsDone(task)
  // The selection mark then takes the checkbox's place.
  const isSelecting = useListSelecting()
  const isOverdue = right?.tone === 'overdue' && !done
  const day = right && (isOverdue ? `overdue ${right.text}` : right.text)
  return (
    <View style={[styles.line, isInChecklist && styles.inChecklist]}>
      {!isSelecting && (
        <OnFirstLine type="subhead" room={TITLE_TOP}>
          <TaskBox
            taskId={task.id}
            wording={title}
            done={done}
            overdue={isOverdue}
            onToggle={() => props.onToggle(!done)}
          />
        </OnFirstLine>
      )}
      <PlainPressable
        {...heldPress}
        target="row"
        role="link"
        aria-label={spoken([title, about, day])}
        onPress={props.onOpen}
        testID={`task-${task.id}`}
        style={styles.text}
      >
        <View style={styles.title}>
          <AppText
            type={isInChecklist ? 'callout' : 'subhead'}
            color={done ? color.tertiary : color.ink}
            numberOfLines={3}
            style={done && styles.done}
          >
            {drawnTitle}
          </AppText>
          {about && (
            <AppText type="footnote" color={color.tertiary} numberOfLines={1}>
              {about}
            </AppText>
          )}
        </View>
        {right && (
          <AppText type="footnote" tabular color={isOverdue ? color.danger : color.tertiary}>
            {right.text}
          </AppText>
        )}
      </PlainPressable>
      {props.children}
      {!last && (
        <RowSeparator color={color.hairline} left={isSelecting ? 0 : TITLE_LEFT} right={0} />
      )}
    </View>
  )
}

export function AtLineEnd({ children }: { children: ReactNode }) {
  return (
    <OnFirstLine type="subhead" room={TITLE_TOP}>
      {children}
    </OnFirstLine>
  )
}

const TITLE_LEFT = size.check + space.s3
const TITLE_TOP = 14
const MIN_TITLE_WIDTH = 120

const styles = StyleSheet.create({
  line: { flexDirection: 'row', gap: space.s3 },
  inChecklist: { marginLeft: TITLE_LEFT },
  text: {
    flex: 1,
    flexDirection: 'row',
    // If there is too little space, the due date moves below the title.
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: space.s3,
    minHeight: layout.rowDense,
    paddingVertical: TITLE_TOP,
    // Extends the focus ring, so that it doesn't touch the text.
    marginHorizontal: -space.s2,
    paddingHorizontal: space.s2,
  },
  title: { flexGrow: 1, flexShrink: 1, flexBasis: MIN_TITLE_WIDTH },
  done: { textDecorationLine: 'line-through' },
})
