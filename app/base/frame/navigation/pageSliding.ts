import { slideStarting } from './slides'

/** Call this when a page starts to close. `afterSlide` then waits for the end of the animation. */
export function pageSliding(): void {
  slideStarting()
}
