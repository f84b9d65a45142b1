import { useState } from 'react'
import type { QuietEnd } from './quietHours'

/** What opens with a tap below the band: quiet hours, and the lists of a day. */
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
