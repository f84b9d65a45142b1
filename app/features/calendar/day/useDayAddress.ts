import { useNavigation } from 'expo-router'
import { useState } from 'react'
import { dayOfAddress } from './dayStrip'

/** The day that the pages begin with. As one turns them, the address follows, for a reload. */
export function useDayAddress(address: string | undefined, todayKey: string) {
  const navigation = useNavigation()
  const [begun, setBegun] = useState({ day: dayOfAddress(address, todayKey), times: 0 })
  const [seen, setSeen] = useState(address)
  const [told, setTold] = useState(address)
  const beginAt = (day: string) => setBegun(({ times }) => ({ day, times: times + 1 }))
  if (address !== seen) {
    setSeen(address)
    // What the pages themselves have told is in view already.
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
      // The router's own would change the address of whatever screen has come over this one.
      navigation.setParams({ day } as never)
    },
  }
}
