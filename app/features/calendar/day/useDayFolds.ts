import { useState } from 'react'
import type { QuietEnd } from './quietHours'

/** Parts of the page that open with a tap: quiet hours and the lists below the hours. */
type DayFold = QuietEnd | 'done' | 'saved'

export type DayFolds = { opened: readonly DayFold[]; onFold(fold: DayFold): void }

export function useDayFolds(): DayFolds {
  const [opened, setOpened] = useState<readonly DayFold[]>([])
  return {
    opened,
    onFold: (fold) =>
      setOpened(opened.includes(fold) ? opened.filter((one) => one !== fold) : [...opened, fold]),
  }
}
