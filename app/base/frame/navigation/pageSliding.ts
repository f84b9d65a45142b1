import { slideStarting } from './slides'

/** Called when a page begins to close. Delays other work, which would make the animation stutter. */
export function pageSliding(): void {
  slideStarting()
}
