import { at } from '@fendles/core/values/at'
import { eventColours } from '@fendles/design/colour/eventColours'
import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { TaskMark } from '../TaskMark'
import { columnPlace, DayColumn, FAINT } from './DayColumn'
import { DayFoot } from './DayFoot'
import type { Week } from './monthList'
import { PillText } from './PillText'
import { ThingShape } from './ThingShape'
import { thingPaint } from './thingColours'
import type { Line, WeekPills } from './weekPills'

type Props = { week: Week; pills: WeekPills; breath: Breath }

export function WeekWithPills({ week, pills: { spans, days }, breath }: Props) {
  const isFaint = (column: number) => !at(week.days, column).inMonth
  return (
    <>
      {spans.map((span) => (
        <Span key={span.event.id} span={span} isFaint={isFaint(span.from) && isFaint(span.to)} />
      ))}
      {days.map(({ day, lines, rest }, column) => (
        <DayColumn key={day} column={column} isFaint={isFaint(column)}>
          {lines.map((line) => (
            <LinePill key={line.key} line={line} breath={breath} />
          ))}
          <DayFoot rest={rest} breath={breath} />
        </DayColumn>
      ))}
    </>
  )
}

type SpanProps = { span: WeekPills['spans'][number]; isFaint: boolean }

/** A multi-day event. */
function Span({ span, isFaint }: SpanProps) {
  const { event, from, to, top, height, beganBefore, goesOn } = span
  const { fill, ink } = eventColours(useTheme(), event.colour)
  return (
    <View style={[styles.span, columnPlace(from, to), { top }, isFaint && styles.faint]}>
      <View
        style={[
          styles.pill,
          { height, backgroundColor: fill },
          beganBefore && styles.beganBefore,
          goesOn && styles.goesOn,
        ]}
      >
        <PillText color={ink}>{event.name}</PillText>
      </View>
    </View>
  )
}

function LinePill({ line: { thing, top, height, time }, breath }: { line: Line; breath: Breath }) {
  const { ink } = thingPaint(useTheme(), thing)
  const ground = [styles.pill, styles.line, { top, height }]
  // A string means that the day's data is still loading or couldn't be read.
  if (typeof thing === 'string') {
    return <ThingShape thing={thing} breath={breath} style={ground} />
  }
  if (thing.kind === 'task') {
    return (
      <ThingShape thing={thing} breath={breath} style={[ground, styles.task]}>
        <TaskMark task={thing} size={BOX} />
        <PillText color={ink} style={styles.taskName}>
          {thing.task.text}
        </PillText>
      </ThingShape>
    )
  }
  return (
    <ThingShape thing={thing} breath={breath} style={ground} testID="month-event">
      <PillText color={ink}>{thing.event.name}</PillText>
      {time !== null && (
        <PillText color={ink} style={styles.time}>
          {time}
        </PillText>
      )}
    </ThingShape>
  )
}

const BOX = 8

const styles = StyleSheet.create({
  line: { position: 'absolute', left: 1, right: 1 },
  span: { position: 'absolute', paddingHorizontal: 1 },
  faint: { opacity: FAINT },
  pill: { borderRadius: 4, paddingHorizontal: 3, justifyContent: 'center', overflow: 'hidden' },
  beganBefore: { borderTopLeftRadius: 0, borderBottomLeftRadius: 0 },
  goesOn: { borderTopRightRadius: 0, borderBottomRightRadius: 0 },
  task: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: 2,
    paddingHorizontal: 2,
  },
  taskName: { flex: 1, minWidth: 0 },
  time: { opacity: 0.8 },
})
