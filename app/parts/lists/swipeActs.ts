const FULL_PULL = 88
const FLING = 420

type SwipeEnd = { translationX: number; velocityX: number }

/** Whether a swipe to the left was far or fast enough to perform the action. */
export function swipeActs({ translationX, velocityX }: SwipeEnd): boolean {
  'worklet'
  if (velocityX > FLING) return false
  return translationX <= -FULL_PULL || (velocityX <= -FLING && translationX < 0)
}
