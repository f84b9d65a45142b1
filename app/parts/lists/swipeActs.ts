const FULL_PULL = 88
const FLING = 420

type SwipeEnd = { translationX: number; velocityX: number }

/** Whether a swipe to the left performs the action: it was far enough, or fast enough. */
export function swipeActs({ translationX, velocityX }: SwipeEnd): boolean {
  'worklet'
  if (velocityX > FLING) return false
  return translationX <= -FULL_PULL || (velocityX <= -FLING && translationX < 0)
}
