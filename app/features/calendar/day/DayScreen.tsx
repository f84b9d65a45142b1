import { useMoment } from '@fendles/app/base/dates/useMoment'
import { useFootMessages } from '@fendles/app/base/frame/useFootMessages'
import { useLibraryFact } from '@fendles/app/base/library/useLibraryFact'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { Ground } from '@fendles/design/Ground'
import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DayPages } from './DayPages'
import { clampHourHeight } from './dayLayout'
import { dayOfAddress } from './dayStrip'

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

/** Keeps the day in the address in step with the day on screen, so that a reload opens the same day. */
function useDayAddress(address: string | undefined, todayKey: string) {
  const navigation = useNavigation()
  // The pages are built around `day`. A new `version` makes React build them again.
  const [start, setStart] = useState({ day: dayOfAddress(address, todayKey), version: 0 })
  const [lastAddress, setLastAddress] = useState(address)
  const [addressFromPages, setAddressFromPages] = useState(address)
  const openAt = (day: string) => setStart(({ version }) => ({ day, version: version + 1 }))
  if (address !== lastAddress) {
    setLastAddress(address)
    // If the address changed because the person turned the page, that day is already visible.
    if (address !== addressFromPages) {
      openAt(dayOfAddress(address, todayKey))
      setAddressFromPages(address)
    }
  }
  return {
    start,
    openAt,
    /** Call this after the person has turned the page. */
    updateAddress(day: string) {
      setAddressFromPages(day)
      // Not `router.setParams`, which would change the address of a screen that has been opened above this one.
      navigation.setParams({ day } as never)
    },
  }
}

/** `hourHeight` is null while it is being read. */
function useHourHeight() {
  const { value, isLoading, setValue } = useLibraryFact('pref_calendar_day_hour_height')
  const [chosen, setChosen] = useState<number | null>(null)
  return {
    hourHeight: chosen ?? (isLoading ? null : hourHeightOf(value)),
    setHourHeight(height: number) {
      setChosen(height)
      setValue(height.toFixed(2))
    },
  }
}

function hourHeightOf(text: string | null): number {
  // An empty or invalid value gives the normal height.
  return clampHourHeight(Number(text) > 0 ? Number(text) : Number.NaN)
}

const styles = StyleSheet.create({
  screen: { flex: 1 },
})
