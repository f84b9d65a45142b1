/** The width of the button that a swipe reveals. A swipe at least this far performs the action without a tap. */
export const ACTION_WIDTH = 88
/** In points per second. */
const MIN_FLING_SPEED = 420

type SwipeEnd = { translationX: number; velocityX: number }

/** Whether a swipe to the left was far or fast enough to perform the action. */
export function swipeActs({ translationX, velocityX }: SwipeEnd): boolean {
  'worklet'
  if (velocityX > MIN_FLING_SPEED) return false
  return translationX <= -ACTION_WIDTH || (velocityX <= -MIN_FLING_SPEED && translationX < 0)
}
