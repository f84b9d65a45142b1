import { useEffect, useRef, useState } from 'react'
import { ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

const ENTER = { duration: 150, reduceMotion: ReduceMotion.Never }
const LEAVE = { duration: 250, reduceMotion: ReduceMotion.Never }

export type BoxPresence = ReturnType<typeof useBoxPresence>

/**
 * Fades a box in and out. `onGone` is called only when the box is invisible and no save is running, so that the box can
 * reappear with its text if saving fails.
 */
export function useBoxPresence(onGone: () => void) {
  /** The opacity of the whole box. */
  const presence = useSharedValue(0)
  const [isLeaving, setLeaving] = useState(false)
  const state = useRef({ isSaving: false, isVisible: true })

  useEffect(() => presence.set(withTiming(1, ENTER)), [presence])

  const goWhenDone = () => {
    const { isSaving, isVisible } = state.current
    if (!isSaving && !isVisible) onGone()
  }
  const disappear = () => {
    state.current.isVisible = false
    goWhenDone()
  }
  const fade = () => {
    const fading = withTiming(0, LEAVE, (isDone) => {
      if (isDone) scheduleOnRN(disappear)
    })
    presence.set(fading)
  }
  return {
    presence,
    isLeaving,
    /** Hides the box, by default with a fade. A custom `motion` must call `disappear` at the end. */
    leave({ saving, motion = fade }: { saving: boolean; motion?(disappear: () => void): void }) {
      setLeaving(true)
      state.current.isSaving = saving
      motion(disappear)
    },
    comeBack() {
      state.current = { isSaving: false, isVisible: true }
      setLeaving(false)
      presence.set(withTiming(1, ENTER))
    },
    saveLanded() {
      state.current.isSaving = false
      goWhenDone()
    },
  }
}
