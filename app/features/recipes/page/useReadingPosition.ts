import { appLog } from '@fendles/app/base/frame/appLog'
import { useNearestFrame } from '@fendles/app/base/frame/chrome/frameChrome'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import type Animated from 'react-native-reanimated'
import { useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { OpenedRecipe } from '../openedRecipe'

/** How often the position is saved while the person scrolls. Phones end apps without a warning. */
const SAVE_DELAY_MS = 500

/**
 * Restores the scroll position when a recipe is opened again. Returns a function to call once the recipe is laid out.
 */
export function useReadingPosition(
  { reader, thing: { thingId } }: OpenedRecipe,
  scroll: RefObject<Animated.ScrollView | null>,
): () => void {
  const frame = useNearestFrame()
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  /** `y` is the position to restore, null until it is loaded, and 0 once there is nothing to restore. */
  const opening = useRef<{ isLaidOut: boolean; y: number | null }>({ isLaidOut: false, y: null })

  function restorePosition(): void {
    const { isLaidOut, y } = opening.current
    // Don't move the page if the person has already scrolled.
    if (!isLaidOut || !y || frame.scroll.get().y > 0) return
    opening.current.y = 0
    scroll.current?.scrollTo({ y, animated: false })
  }

  const loadPosition = useEffectEvent(async () => {
    opening.current.y = (await reader.readingPosition(thingId)) ?? 0
    restorePosition()
  })

  function save(): void {
    clearTimeout(timer.current)
    timer.current = undefined
    const y = Math.max(0, Math.round(frame.scroll.get().y))
    // The stored position hasn't been restored yet.
    if (y === 0 && opening.current.y !== 0) return
    reader.setReadingPosition(thingId, y).catch(report)
  }
  const saveAtEnd = useEffectEvent(save)

  function saveSoon(): void {
    if (timer.current === undefined) timer.current = setTimeout(save, SAVE_DELAY_MS)
  }

  useEffect(() => {
    loadPosition().catch(report)
    return () => saveAtEnd()
  }, [])
  useAnimatedReaction(
    () => frame.scroll.get().y,
    () => scheduleOnRN(saveSoon),
  )

  return () => {
    opening.current.isLaidOut = true
    restorePosition()
  }
}

const report = (error: unknown) => appLog.warn('recipe.position', { cause: String(error) })
