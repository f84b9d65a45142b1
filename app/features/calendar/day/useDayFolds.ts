import { useState } from 'react'
import type { QuietPeriod } from './quietHours'

/** Parts of the page that open with a tap: quiet hours and the lists below the hours. */
type DayFold = QuietPeriod | 'done' | 'saved'

export type DayFolds = { opened: readonly DayFold[]; toggleFold(fold: DayFold): void }

export function useDayFolds(): DayFolds {
  const [opened, setOpened] = useState<readonly DayFold[]>([])
  return {
    opened,
    toggleFold: (fold) =>
      setOpened(opened.includes(fold) ? opened.filter((one) => one !== fold) : [...opened, fold]),
  }
}
