import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useRef, useState } from 'react'
import { useWindowDimensions } from 'react-native'
import { useSharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useBoxPresence } from '../../quick-add/useBoxPresence'
import type { ComposerHost } from '../composerHost'
import { pageSlideAway } from './sheetMotion'

type LayerHost = Pick<
  ComposerHost,
  'gone' | 'handOver' | 'receiptAfterClose' | 'showLinkAlreadySaved'
>

/** Shows and hides a composer on top of the current screen. */
export function useComposerSurface(layer: LayerHost) {
  const { height } = useWindowDimensions()
  const reduced = useReducedMotion()
  const box = useBoxPresence(layer.gone)
  /** How far the page has slid down, in points. */
  const slide = useSharedValue(0)
  const throwSpeed = useRef(0)
  const [hasDim, setDim] = useState(true)

  const slideAway = (disappear: () => void) =>
    slide.set(pageSlideAway(height, throwSpeed.current, () => scheduleOnRN(disappear)))

  const host: ComposerHost = {
    ...layer,
    kind: 'layer',
    leave: ({ size, saving }) =>
      box.leave({ saving, motion: size === 'page' && !reduced ? slideAway : undefined }),
    reopen() {
      throwSpeed.current = 0
      slide.set(0)
      box.comeBack()
    },
    saveLanded: box.saveLanded,
    unmountDim: () => setDim(false),
  }
  return {
    host,
    presence: box.presence,
    slide,
    isLeaving: box.isLeaving,
    hasDim,
    /** Sets the speed at which the page will slide out. */
    throwAt(speed: number): void {
      throwSpeed.current = speed
    },
  }
}
