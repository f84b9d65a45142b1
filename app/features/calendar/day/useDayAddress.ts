import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { dayOfAddress } from './dayStrip'

/** Keeps the day in the address in step with the day on screen, so that a reload opens the same day. */
export function useDayAddress(address: string | undefined, todayKey: string) {
  const navigation = useNavigation()
  // The day that the pages open on. `times` changes when they have to be built again around another day.
  const [begun, setBegun] = useState({ day: dayOfAddress(address, todayKey), times: 0 })
  const [lastAddress, setLastAddress] = useState(address)
  const [addressFromPages, setAddressFromPages] = useState(address)
  const beginAt = (day: string) => setBegun(({ times }) => ({ day, times: times + 1 }))
  if (address !== lastAddress) {
    setLastAddress(address)
    // If the address changed because the person turned the page, that day is already visible.
    if (address !== addressFromPages) {
      beginAt(dayOfAddress(address, todayKey))
      setAddressFromPages(address)
    }
  }
  return {
    begun,
    beginAt,
    /** Updates the address after the person has turned the page. */
    tell(day: string) {
      setAddressFromPages(day)
      // Not `router.setParams`, which would change the address of a screen that has been opened above this one.
      navigation.setParams({ day } as never)
    },
  }
}
