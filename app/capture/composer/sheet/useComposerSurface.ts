import { useEffect, useRef, useState } from 'react'
import { useWindowDimensions } from 'react-native'
import { ReduceMotion, useReducedMotion, useSharedValue, withTiming } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { ComposerHost } from '../composerHost'
import { pageSlideAway } from './sheetMotion'

const ENTER = { duration: 150, reduceMotion: ReduceMotion.Never }
const LEAVE = { duration: 250, reduceMotion: ReduceMotion.Never }

export type LayerHost = Pick<ComposerHost, 'gone' | 'handOver' | 'receiptAfterClose'>

/**
 * Brings a composer over the screens and takes it away again. It is gone only when nobody sees it
 * any more and its words are saved, so that it can come back with them.
 */
export function useComposerSurface(layer: LayerHost) {
  const { height } = useWindowDimensions()
  const reduced = useReducedMotion()
  /** The opacity of everything, from 0 while it isn't there to 1. */
  const presence = useSharedValue(0)
  /** How far the page has gone down, in points. */
  const slide = useSharedValue(0)
  const [isLeaving, setLeaving] = useState(false)
  const [hasDim, setDim] = useState(true)
  const now = useRef({ isSaving: false, isSeen: true, thrownAt: 0 })

  useEffect(() => presence.set(withTiming(1, ENTER)), [presence])

  const goWhenDone = () => {
    const { isSaving, isSeen } = now.current
    if (!isSaving && !isSeen) layer.gone()
  }
  const disappear = () => {
    now.current.isSeen = false
    goWhenDone()
  }
  const host: ComposerHost = {
    ...layer,
    kind: 'layer',
    leave({ size, saving }) {
      setLeaving(true)
      now.current.isSaving = saving
      if (size === 'page' && !reduced) {
        const { thrownAt } = now.current
        slide.set(pageSlideAway(height, thrownAt, () => scheduleOnRN(disappear)))
        return
      }
      const fading = withTiming(0, LEAVE, (isDone) => {
        if (isDone) scheduleOnRN(disappear)
      })
      presence.set(fading)
    },
    reopen() {
      now.current = { isSaving: false, isSeen: true, thrownAt: 0 }
      setLeaving(false)
      slide.set(0)
      presence.set(withTiming(1, ENTER))
    },
    saveLanded() {
      now.current.isSaving = false
      goWhenDone()
    },
    unmountDim: () => setDim(false),
  }
  return {
    host,
    presence,
    slide,
    isLeaving,
    hasDim,
    /** The page leaves as fast as the finger that threw it down. */
    throwAt(speed: number): void {
      now.current.thrownAt = speed
    },
  }
}
