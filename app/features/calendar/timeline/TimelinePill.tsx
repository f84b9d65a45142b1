import { clockWording, dayKeyWording } from '@fendles/core/dates/dayWording'
import { AppText } from '@fendles/design'
import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import type { DayThing } from '../calendarDays'
import { eventTimeWording } from '../eventTimeWording'
import type { Mark } from '../month/dayMark'
import { ThingShape } from '../month/ThingShape'
import { thingPaint } from '../month/thingColours'
import { TEXT_MAX_SCALE } from '../month/weekLayout'
import { TaskMark } from '../TaskMark'
import { TIMELINE } from './timelineLayout'

type Props = {
  thing: DayThing | Mark
  day: string
  todayKey: string
  zone: string
  breath: Breath
}

export function TimelinePill({ thing, breath, ...when }: Props) {
  const theme = useTheme()
  const { ink } = thingPaint(theme, thing)
  if (typeof thing === 'string') {
    return <ThingShape thing={thing} breath={breath} style={[styles.pill, styles.unknown]} />
  }
  const isOverdue = thing.kind === 'task' && thing.isOverdue
  const time = timeOf(thing, when)
  return (
    <ThingShape thing={thing} breath={breath} style={styles.pill}>
      {thing.kind === 'task' && <TaskMark task={thing} size={BOX} />}
      <AppText
        color={ink}
        numberOfLines={1}
        maxFontSizeMultiplier={TEXT_MAX_SCALE}
        style={styles.name}
      >
        {thing.kind === 'task' ? thing.task.text : thing.event.name}
      </AppText>
      {time !== null && (
        <AppText
          color={isOverdue ? theme.color.danger : ink}
          maxFontSizeMultiplier={TEXT_MAX_SCALE}
          style={[styles.time, !isOverdue && styles.quiet]}
        >
          {time}
        </AppText>
      )}
    </ThingShape>
  )
}

function timeOf(
  thing: DayThing,
  { day, todayKey, zone }: Pick<Props, 'day' | 'todayKey' | 'zone'>,
): string | null {
  if (thing.kind === 'event') return eventTimeWording(thing.event, day, zone)
  if (thing.isOverdue) return dayKeyWording(thing.dueOn, todayKey)
  return thing.dueTime && clockWording(thing.dueTime)
}

const BOX = 13

const styles = StyleSheet.create({
  pill: {
    height: TIMELINE.pill,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 8,
    borderRadius: 8,
    overflow: 'hidden',
  },
  unknown: { width: '40%' },
  name: { flex: 1, minWidth: 0, fontFamily: families.sansMedium, fontSize: 13, lineHeight: 18 },
  time: { fontFamily: families.sans, fontSize: 12, lineHeight: 16, fontVariant: ['tabular-nums'] },
  quiet: { opacity: 0.8 },
})
