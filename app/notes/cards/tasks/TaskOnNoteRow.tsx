import { AppText } from '@fendles/design'
import { FindInTextIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useHeldPress } from '@fendles/design/motion/useHeldPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { TaskRow } from '../../../tasks/TaskRow'
import type { NoteCardProps } from '../noteCardProps'
import type { TaskOnNote } from './noteTaskRows'

type Props = Pick<NoteCardProps, 'onShowInNote'> & { task: TaskOnNote; onReset(): void }

/** A task of the note, with the way to its words. */
export function TaskOnNoteRow({ task, onReset, onShowInNote }: Props) {
  const { row, place, canReset } = task
  const show = place && onShowInNote && (() => onShowInNote(place))
  return (
    <View style={styles.row}>
      <TaskRow
        entry={{ kind: 'row', row, shownLines: [] }}
        end={
          <>
            {canReset && <Reset title={row.title} onPress={onReset} />}
            {show && <ShowInNote title={row.title} onPress={show} />}
          </>
        }
      />
    </View>
  )
}

type ControlProps = { title: string; onPress(): void }

function Reset({ title, onPress }: ControlProps) {
  return (
    <PlainPressable
      {...useHeldPress()}
      target="chip"
      aria-label={`Reset ${title}`}
      onPress={onPress}
      style={styles.control}
    >
      <AppText type="subhead" color={useTheme().color.accent}>
        Reset
      </AppText>
    </PlainPressable>
  )
}

function ShowInNote({ title, onPress }: ControlProps) {
  return (
    <PlainPressable
      {...useHeldPress()}
      target="glyph"
      aria-label={`Show in note, ${title}`}
      onPress={onPress}
      style={styles.control}
    >
      <FindInTextIcon color={useTheme().color.secondary} size={icon.row} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { paddingHorizontal: layout.cardPadding },
  control: { minHeight: layout.rowDense, justifyContent: 'center', alignSelf: 'flex-start' },
})
