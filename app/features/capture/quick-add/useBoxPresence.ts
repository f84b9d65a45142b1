import { useEffect, useRef, useState } from 'react'
import { ReduceMotion, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

const ENTER = { duration: 150, reduceMotion: ReduceMotion.Never }
const LEAVE = { duration: 250, reduceMotion: ReduceMotion.Never }

export type BoxPresence = ReturnType<typeof useBoxPresence>

/**
 * Brings a box over the screens and takes it away again. It is gone only when nobody sees it any
 * more and its words are saved, so that it can come back with them.
 */
export function useBoxPresence(gone: () => void) {
  /** The opacity of everything, from 0 while it isn't there to 1. */
  const presence = useSharedValue(0)
  const [isLeaving, setLeaving] = useState(false)
  const now = useRef({ isSaving: false, isSeen: true })

  useEffect(() => presence.set(withTiming(1, ENTER)), [presence])

  const goWhenDone = () => {
    const { isSaving, isSeen } = now.current
    if (!isSaving && !isSeen) gone()
  }
  const disappear = () => {
    now.current.isSeen = false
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
    /** It fades, unless `motion` takes it away and tells when it is out of sight. */
    leave({ saving, motion = fade }: { saving: boolean; motion?(disappear: () => void): void }) {
      setLeaving(true)
      now.current.isSaving = saving
      motion(disappear)
    },
    /** After a save that failed. */
    comeBack() {
      now.current = { isSaving: false, isSeen: true }
      setLeaving(false)
      presence.set(withTiming(1, ENTER))
    },
    saveLanded() {
      now.current.isSaving = false
      goWhenDone()
    },
  }
}
