import { TaskRow } from '@fendles/app/parts/tasks/TaskRow'
import { useIsUnfolded } from '@fendles/app/parts/tasks/unfolded'
import { AppText } from '@fendles/design'
import { FindInTextIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PeekRow } from '../kit/PeekRow'
import type { NoteCardProps } from '../noteCardProps'
import type { TaskOnNote } from './noteTaskRows'

type Props = Pick<NoteCardProps, 'onShowInNote'> & {
  task: TaskOnNote
  /**
   * True if this task has a checklist and is the card's only row. Each line of the checklist is
   * then a `PeekRow`, so that the closed panel below the note shows only whole lines.
   */
  isOnly: boolean
  onReset(): void
}

export function TaskOnNoteRow({ task, isOnly, onReset, onShowInNote }: Props) {
  const { listRow, range, canReset } = task
  const isUnfolded = useIsUnfolded(listRow.task.id)
  return (
    <View style={styles.row}>
      <TaskRow
        // `shownLines` is empty, because a collapsed checklist shows none of its lines on this card.
        entry={{ kind: 'row', row: listRow, shownLines: [] }}
        Part={isOnly ? PeekRow : undefined}
        end={range && <ShowInNote title={listRow.title} onPress={() => onShowInNote(range)} />}
      />
      {canReset && isUnfolded && <Reset title={listRow.title} onPress={onReset} />}
    </View>
  )
}

type ControlProps = { title: string; onPress(): void }

function Reset({ title, onPress }: ControlProps) {
  const { accent, hairline } = useTheme().color
  return (
    <PlainPressable
      target="row"
      aria-label={`Reset ${title}`}
      onPress={onPress}
      style={styles.reset}
    >
      <AppText type="subhead" color={accent}>
        Reset
      </AppText>
      <RowSeparator color={hairline} left={0} right={0} />
    </PlainPressable>
  )
}

function ShowInNote({ title, onPress }: ControlProps) {
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="glyph"
      aria-label={`Show in note, ${title}`}
      onPress={onPress}
      style={styles.show}
    >
      <FindInTextIcon color={useTheme().color.secondary} size={icon.row} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { paddingHorizontal: layout.cardPadding },
  show: { minHeight: layout.rowDense, justifyContent: 'center' },
  reset: {
    minHeight: layout.rowDense,
    justifyContent: 'center',
    marginLeft: 2 * (size.check + space.s3),
  },
})
