import { AppText } from '@fendles/design'
import { CaretDownIcon, CaretRightIcon, type Glyph } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { openNote } from '../../notes/openNote'
import { useMoveAllToToday } from '../day/taskDayActions'
import { openDoneTasks } from '../openTask'
import { TaskRow } from '../TaskRow'
import { toggleUnfolded } from '../unfolded'
import type { TaskItem } from './taskItems'

type Props = {
  item: TaskItem
  /** A control at the end of a task's row. */
  end?: ReactNode
}

/** What stands in a list of tasks: the head of a card, or a part of it. */
export function TaskListItem({ item, end }: Props) {
  if (item.kind === 'head') return <Head head={item.head} tasks={item.tasks} />
  return (
    <CardPart isFirst={item.isFirst} isLast={item.isLast}>
      <Part item={item} end={end} />
    </CardPart>
  )
}

function Part({ item, end }: Props & { item: Exclude<TaskItem, { kind: 'head' }> }) {
  const { secondary } = useTheme().color
  switch (item.kind) {
    case 'row':
      return <TaskRow entry={item.entry} last={item.isLast} end={end} />
    case 'words':
      return (
        <AppText type="callout" color={secondary} style={styles.words}>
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
      return <Door title={item.label} glyph={CaretRightIcon} isLast onPress={openDoneTasks} />
  }
}

type HeadProps = Pick<Extract<TaskItem, { kind: 'head' }>, 'head' | 'tasks'>

const tones = { quiet: 'ink', accent: 'accent', danger: 'danger' } as const

function Head({ head: { text, sub, tone, action }, tasks }: HeadProps) {
  const { color } = useTheme()
  const moveAllToToday = useMoveAllToToday()
  return (
    <View style={styles.head}>
      <AppText type="headline" role="heading" aria-level={2} color={color[tones[tone]]}>
        {text}
      </AppText>
      {sub && (
        <AppText type="footnote" color={color.secondary}>
          {sub}
        </AppText>
      )}
      {action && (
        <View style={styles.action}>
          <PlainPressable target="chip" onPress={() => void moveAllToToday(tasks)}>
            <AppText type="footnote" color={color.accent}>
              {action.label}
            </AppText>
          </PlainPressable>
        </View>
      )}
    </View>
  )
}

type CardPartProps = { isFirst: boolean; isLast: boolean; children: ReactNode }

/** Long lists draw a card line by line, so each line has its piece of the surface. */
function CardPart({ isFirst, isLast, children }: CardPartProps) {
  const { card } = useTheme()
  return (
    <View
      style={[
        styles.part,
        { backgroundColor: card.backgroundColor },
        isFirst && styles.first,
        isLast && styles.last,
      ]}
    >
      {children}
    </View>
  )
}

type DoorProps = {
  title: string
  isStrong?: boolean
  glyph: Glyph
  /** For what unfolds in its place. */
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
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'baseline',
    columnGap: space.s2,
    paddingTop: space.s3,
    paddingBottom: space.s2,
  },
  action: { marginLeft: 'auto' },
  part: { paddingHorizontal: layout.cardPadding, overflow: 'hidden' },
  first: { borderTopLeftRadius: radius.lg, borderTopRightRadius: radius.lg },
  last: {
    borderBottomLeftRadius: radius.lg,
    borderBottomRightRadius: radius.lg,
    marginBottom: space.s3,
  },
  words: { paddingVertical: space.s4 },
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
