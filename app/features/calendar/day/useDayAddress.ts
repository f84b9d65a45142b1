import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { dayOfAddress } from './dayStrip'

/** The first day to show. When the person turns pages, the address is updated, so that a reload opens the same day. */
export function useDayAddress(address: string | undefined, todayKey: string) {
  const navigation = useNavigation()
  const [begun, setBegun] = useState({ day: dayOfAddress(address, todayKey), times: 0 })
  const [seen, setSeen] = useState(address)
  const [told, setTold] = useState(address)
  const beginAt = (day: string) => setBegun(({ times }) => ({ day, times: times + 1 }))
  if (address !== seen) {
    setSeen(address)
    // If the pages themselves changed the address, that day is already visible.
    if (address !== told) {
      beginAt(dayOfAddress(address, todayKey))
      setTold(address)
    }
  }
  return {
    begun,
    beginAt,
    tell(day: string) {
      setTold(day)
      // Not `router.setParams`, which would change the address of a screen that has been opened above this one.
      navigation.setParams({ day } as never)
    },
  }
}
