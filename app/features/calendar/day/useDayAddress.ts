import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { dayOfAddress } from './dayStrip'

/** Keeps the day in the address in step with the day on screen, so that a reload opens the same day. */
export function useDayAddress(address: string | undefined, todayKey: string) {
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
