import { appLog } from '@fendles/app/base/frame/appLog'
import { useNearestFrame } from '@fendles/app/base/frame/chrome/frameChrome'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import type Animated from 'react-native-reanimated'
import type { OpenedRecipe } from '../openedRecipe'

/**
 * Restores the scroll position when a recipe is opened again. Returns a function to call once the recipe is laid out.
 */
export function useReadingPosition(
  { reader, thing: { thingId } }: OpenedRecipe,
  scroll: RefObject<Animated.ScrollView | null>,
): () => void {
  const frame = useNearestFrame()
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
  const savePosition = useEffectEvent(async () => {
    const y = Math.max(0, Math.round(frame.scroll.get().y))
    // The recipe was closed before its stored position could be restored.
    if (y === 0 && opening.current.y !== 0) return
    await reader.setReadingPosition(thingId, y)
  })
  useEffect(() => {
    loadPosition().catch(report)
    return () => void savePosition().catch(report)
  }, [])

  return () => {
    opening.current.isLaidOut = true
    restorePosition()
  }
}

const report = (error: unknown) => appLog.warn('recipe.position', { cause: String(error) })
