import { at } from '@fendles/core/values/at'
import type { Breath } from '@fendles/design/skeleton/useSkeletonBreath'
import { StyleSheet } from 'react-native'
import { DayColumn } from './DayColumn'
import { DayFoot } from './DayFoot'
import type { Week } from './monthList'
import { ThingShape } from './ThingShape'
import type { DayBars } from './weekBars'
import { DAY } from './weekLayout'

type Props = { week: Week; days: readonly DayBars[]; breath: Breath }

export function WeekWithBars({ week, days, breath }: Props) {
  return days.map(({ day, bars, rest }, column) => (
    <DayColumn key={day} column={column} isFaint={!at(week.days, column).inMonth}>
      {bars.map(({ key, top, thing }) => (
        <ThingShape key={key} isBar thing={thing} breath={breath} style={[styles.bar, { top }]} />
      ))}
      <DayFoot rest={rest} breath={breath} />
    </DayColumn>
  ))
}

const styles = StyleSheet.create({
  bar: { position: 'absolute', left: 4, right: 4, height: DAY.bar, borderRadius: DAY.bar / 2 },
})
