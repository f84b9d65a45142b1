import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { DayCard } from './DayCard'
import { DAY_ROW_LEFT } from './dayColumns'
import type { DaysAround } from './useDaysAround'

/** Says why something may be missing on a day. */
export function DayNotice({ day, data }: { day: string; data: DaysAround }) {
  const { isError, isRead, takesLong, readAgain, unreadable, waitsForPhone } = data
  if (isError) {
    return (
      <DayCard>
        <MessageLine
          kind="failure"
          text={failure({ verb: 'read', object: 'all of this day' })}
          action={{ label: ACTION.tryAgain, onPress: readAgain }}
        />
      </DayCard>
    )
  }
  // `takesLong` can stay true for a moment after the days have been read.
  if (takesLong && !isRead) return <DayReading />
  const missing =
    unreadable.length > 0
      ? `Couldn’t work out the dates of ${unreadable.join(' and ')}`
      : waitsForPhone(day) && 'Apple Calendar not loaded yet'
  if (!missing) return null
  return (
    <DayCard>
      <MessageLine kind="receipt" text={missing} />
    </DayCard>
  )
}

function DayReading() {
  const breath = useSkeletonBreath()
  return (
    <DayCard aria-label="Loading" accessible>
      {(['55%', '38%'] as const).map((width) => (
        <View key={width} style={styles.row}>
          <SkeletonShape breath={breath} width={20} height={20} radius={6} />
          <SkeletonShape breath={breath} width={width} height={10} />
        </View>
      ))}
    </DayCard>
  )
}

const styles = StyleSheet.create({
  row: {
    height: 36,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: DAY_ROW_LEFT,
  },
})
