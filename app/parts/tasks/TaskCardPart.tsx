import type { TaskPage } from '@fendles/core/tasks/lists/taskList'
import { AppText } from '@fendles/design'
import { CaretDownIcon, CaretRightIcon, type Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { openNote } from '../../base/frame/navigation/openNote'
import { openDoneTasks, openTasksTab } from '../../base/frame/navigation/openTask'
import { TaskRow } from './TaskRow'
import type { TaskItem } from './taskItems'
import { toggleUnfolded } from './unfolded'

type Props = {
  item: Exclude<TaskItem, { kind: 'head' }>
  end?: ReactNode
}

export function TaskCardPart({ item, end }: Props) {
  const { secondary } = useTheme().color
  switch (item.kind) {
    case 'row':
      return <TaskRow entry={item.entry} last={item.isLast} end={end} />
    case 'words':
      return (
        <AppText type="callout" color={secondary} style={styles.text}>
          {item.headline}
        </AppText>
      )
    case 'note':
      return (
        <Door
          title={item.title}
          isStrong
          glyph={CaretRightIcon}
          isLast={item.isLast}
          onPress={() => openNote(item.noteId)}
        />
      )
    case 'fold':
      return (
        <Door
          title={`${item.label} · ${item.count}`}
          glyph={CaretDownIcon}
          isOpen={item.isOpen}
          isLast={item.isLast}
          onPress={() => toggleUnfolded(item.id)}
        />
      )
    case 'link':
      return (
        <Door
          title={item.label}
          glyph={CaretRightIcon}
          isLast={item.isLast}
          onPress={openPageOf[item.id]}
        />
      )
  }
}

const openPageOf = { allDone: openDoneTasks, allTasks: openTasksTab } satisfies Record<
  TaskPage,
  () => void
>

type DoorProps = {
  title: string
  isStrong?: boolean
  glyph: Glyph
  /** Set for a line that can be expanded. */
  isOpen?: boolean
  isLast: boolean
  onPress(): void
}

function Door({ title, isStrong = false, glyph: Drawing, isOpen, isLast, onPress }: DoorProps) {
  const { ink, secondary, hairline } = useTheme().color
  return (
    <PlainPressable
      target="row"
      role={isOpen === undefined ? 'link' : 'button'}
      aria-expanded={isOpen}
      onPress={onPress}
      style={styles.door}
    >
      <AppText
        type={isStrong ? 'headline' : 'subhead'}
        color={isStrong ? ink : secondary}
        numberOfLines={2}
        style={styles.doorTitle}
      >
        {title}
      </AppText>
      <View style={isOpen && styles.turned}>
        <Drawing color={secondary} size={icon.caret} />
      </View>
      {!isLast && <RowSeparator color={hairline} left={0} right={0} />}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  text: { paddingVertical: space.s4 },
  door: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingVertical: space.s2,
  },
  doorTitle: { flex: 1 },
  turned: { transform: [{ rotate: '180deg' }] },
})
