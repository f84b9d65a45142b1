import { PREF_KEYS } from '@fendles/app/base/preferences/preferences'
import { useStringPref } from '@fendles/app/base/preferences/useStringPref'
import { useState } from 'react'
import { DEFAULT_STEP, STEPS, type Step } from './monthZoom'

/** The saved zoom step of the month view. `step` is null until it has been loaded. */
export function useMonthStep() {
  const { value, isLoading, setValue } = useStringPref(PREF_KEYS.calendarMonthStep)
  const [chosen, setChosen] = useState<Step | null>(null)
  return {
    step: chosen ?? (isLoading ? null : stepOf(value)),
    setStep(step: Step) {
      setChosen(step)
      setValue(String(step))
    },
  }
}

function stepOf(text: string | null): Step {
  return STEPS.find((step) => String(step) === text?.trim()) ?? DEFAULT_STEP
}
