import { PREF_KEYS } from '@fendles/app/base/preferences/preferences'
import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import { useState } from 'react'
import { clampHourHeight } from './dayLayout'

/** `hourHeight` is null while it is being read. */
export function useHourHeight() {
  const { value, isLoading, setValue } = useStringPref(PREF_KEYS.calendarDayHourHeight)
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
