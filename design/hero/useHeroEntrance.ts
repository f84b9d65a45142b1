// Nothing uses this yet.

import { useRef } from 'react'
import type { HostInstance } from 'react-native'
import { useAnimatedStyle, useSharedValue, withSpring } from 'react-native-reanimated'
import { gentle } from '../motion/motion'
import { hasHero, heroTransform, measureRect, takeHero } from './heroStore'

/** Lets a new element grow out of the position that `rememberHero` stored under `key`. */
export function useHeroEntrance(key: string) {
  const ref = useRef<HostInstance>(null)
  const isDone = useRef(false)
  /** 1 at the remembered position, 0 at the final one. */
  const progress = useSharedValue(0)
  // Hidden until measured, or it would flash in its final position before the animation.
  const opacity = useSharedValue(hasHero(key) ? 0 : 1)
  const start = useSharedValue({ dx: 0, dy: 0, sx: 1, sy: 1 })

  const enter = async () => {
    if (isDone.current || ref.current === null) return
    const from = takeHero(key)
    const to = from && (await measureRect(ref.current))
    opacity.set(1)
    if (!from || !to) {
      isDone.current = true
      return
    }
    const transform = heroTransform(from, to)
    // The element has no size yet. Once it has one, it appears without an animation, because
    // `takeHero` has already removed the stored position.
    if (transform === null) return
    isDone.current = true
    start.set(transform)
    progress.set(1)
    progress.set(withSpring(0, gentle))
  }

  const style = useAnimatedStyle(() => {
    const p = progress.get()
    const { dx, dy, sx, sy } = start.get()
    return {
      opacity: opacity.get(),
      transform: [
        { translateX: dx * p },
        { translateY: dy * p },
        { scaleX: 1 + (sx - 1) * p },
        { scaleY: 1 + (sy - 1) * p },
      ],
    }
  })
  return { ref, style, onLayout: () => void enter() }
}
