import { useMoment } from '@fendles/app/base/dates/useMoment'
import { useFootMessages } from '@fendles/app/base/frame/useFootMessages'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { Ground } from '@fendles/design/Ground'
import { StyleSheet, View } from 'react-native'
import { DayPages } from './DayPages'
import { useDayAddress } from './useDayAddress'
import { useHourHeight } from './useHourHeight'

export function DayScreen({ routeDay }: { routeDay: string | undefined }) {
  useFootMessages()
  const { now, zone } = useMoment()
  const todayKey = dayKeyInZone(now, zone)
  const { start, openAt, updateAddress } = useDayAddress(routeDay, todayKey)
  const { hourHeight, setHourHeight } = useHourHeight()
  return (
    <View testID="day-screen" style={styles.screen}>
      <Ground />
      {hourHeight !== null && (
        <DayPages
          key={start.version}
          firstDay={start.day}
          todayKey={todayKey}
          zone={zone}
          hourHeight={hourHeight}
          onHourHeight={setHourHeight}
          onTurned={updateAddress}
          onStripEnd={openAt}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({ screen: { flex: 1 } })
