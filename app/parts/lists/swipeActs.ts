const FULL_PULL = 88
const FLING = 420

type SwipeEnd = { translationX: number; velocityX: number }

/** Whether a row that was pulled to the left and let go acts at once: pulled all the way, or flung. */
export function swipeActs({ translationX, velocityX }: SwipeEnd): boolean {
  'worklet'
  if (velocityX > FLING) return false
  return translationX <= -FULL_PULL || (velocityX <= -FLING && translationX < 0)
}
