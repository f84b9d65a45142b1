import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import type { NoteRowText } from '@fendles/client/reads/notes/noteLists'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { AppText } from '@fendles/design'
import {
  CaretDownIcon,
  type Glyph,
  NotesKindIcon,
  TasksKindIcon,
} from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { DayCard } from './DayCard'
import { DayRows } from './DayRows'
import { DayTaskBox } from './DayTaskBox'
import { DAY_BOX_SCALE, DAY_ROW_LEFT, DAY_TITLE_LEFT } from './dayColumns'
import type { DayFolds } from './useDayFolds'

type Props = DayFolds & { done: readonly TaskRow[]; saved: readonly NoteRowText[] }

export function DayLists({ done, saved, ...folds }: Props) {
  return (
    <View style={styles.lists}>
      <FoldedCard {...folds} name="done" label="Done" glyph={TasksKindIcon} rows={done}>
        {(task) => <DoneRow task={task} />}
      </FoldedCard>
      <FoldedCard {...folds} name="saved" label="Saved" glyph={NotesKindIcon} rows={saved}>
        {(note) => <SavedRow note={note} />}
      </FoldedCard>
    </View>
  )
}

type CardProps<Row> = DayFolds & {
  name: 'done' | 'saved'
  label: string
  glyph: Glyph
  rows: readonly Row[]
  children(row: Row): ReactNode
}

function FoldedCard<Row extends { id: string }>(props: CardProps<Row>) {
  const { name, label, glyph: Drawing, rows, children, opened, toggleFold } = props
  const { secondary, tertiary, hairlineOnCard } = useTheme().color
  const isOpen = opened.includes(name)
  if (rows.length === 0) return null
  return (
    <DayCard testID={`day-${name}`}>
      <PlainPressable
        target="row"
        aria-expanded={isOpen}
        aria-label={`${label}, ${rows.length}`}
        onPress={() => toggleFold(name)}
        testID={`fold-${name}`}
        style={[styles.row, styles.head]}
      >
        <View style={styles.lead}>
          <Drawing color={tertiary} size={icon.mark} />
        </View>
        <AppText type="subhead" color={secondary} style={styles.text}>
          {label}
        </AppText>
        <AppText type="footnote" tabular color={tertiary}>
          {rows.length}
        </AppText>
        <View style={isOpen && styles.turned}>
          <CaretDownIcon color={tertiary} size={icon.caret} />
        </View>
      </PlainPressable>
      {isOpen && (
        <DayRows rows={rows}>
          {(row, index) => (
            <View key={row.id}>
              {children(row)}
              {index < rows.length - 1 && (
                <RowSeparator color={hairlineOnCard} left={DAY_TITLE_LEFT} right={0} />
              )}
            </View>
          )}
        </DayRows>
      )}
    </DayCard>
  )
}

function DoneRow({ task }: { task: TaskRow }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.row}>
      <DayTaskBox task={task} />
      <PlainPressable
        target="row"
        role="link"
        aria-label={`${task.text}, done`}
        onPress={() => openTask(task)}
        testID={`task-${task.id}`}
        style={styles.doneName}
      >
        <AppText type="subhead" color={secondary} numberOfLines={2}>
          {task.text}
        </AppText>
      </PlainPressable>
    </View>
  )
}

function SavedRow({ note }: { note: NoteRowText }) {
  const { secondary, tertiary } = useTheme().color
  const name = displayTitleOf(note)
  return (
    <PlainPressable
      target="row"
      role="link"
      aria-label={`Open the note ${name}`}
      onPress={() => openNote(note.id)}
      testID={`note-${note.id}`}
      style={styles.row}
    >
      <View style={styles.lead}>
        <NotesKindIcon color={tertiary} size={icon.mark} />
      </View>
      <AppText type="subhead" color={secondary} numberOfLines={2} style={styles.text}>
        {name}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  lists: { gap: 10 },
  row: {
    minHeight: 40,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: DAY_ROW_LEFT,
    paddingVertical: space.s1,
  },
  head: { minHeight: 44 },
  lead: { width: size.check * DAY_BOX_SCALE, alignItems: 'center' },
  text: { flex: 1 },
  doneName: { flex: 1, minHeight: 32, justifyContent: 'center' },
  turned: { transform: [{ rotate: '180deg' }] },
})
