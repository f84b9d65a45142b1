import { useMoveAllToToday } from '@fendles/app/parts/tasks/day/taskDayActions'
import { TaskCardPart } from '@fendles/app/parts/tasks/TaskCardPart'
import type { TaskItem } from '@fendles/app/parts/tasks/taskItems'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  item: TaskItem
  /** The row is being dragged, so its place in the list is dimmed. */
  isLifted?: boolean
  end?: ReactNode
}

export function TaskListItem({ item, isLifted = false, end }: Props) {
  if (item.kind === 'head') return <Head head={item.head} tasks={item.tasks} />
  return (
    <CardPart isFirst={item.isFirst} isLast={item.isLast} isLifted={isLifted}>
      <TaskCardPart item={item} end={end} />
    </CardPart>
  )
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
          <PlainPressable target="chip" onPress={() => moveAllToToday(tasks)}>
            <AppText type="footnote" color={color.accent}>
              {action}
            </AppText>
          </PlainPressable>
        </View>
      )}
    </View>
  )
}

type CardPartProps = {
  isFirst: boolean
  isLast: boolean
  isLifted: boolean
  children: ReactNode
}

/** Long lists draw each row of a card separately, so each row draws its part of the card's background and border. */
function CardPart({ isFirst, isLast, isLifted, children }: CardPartProps) {
  const { backgroundColor, borderColor, borderWidth } = useTheme().card
  return (
    <View
      style={[
        styles.part,
        {
          backgroundColor,
          borderColor,
          borderLeftWidth: borderWidth,
          borderRightWidth: borderWidth,
        },
        isFirst && [styles.first, { borderTopWidth: borderWidth }],
        isLast && [styles.last, { borderBottomWidth: borderWidth }],
        isLifted && styles.lifted,
      ]}
    >
      {children}
    </View>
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
  lifted: { opacity: 0.4 },
})
