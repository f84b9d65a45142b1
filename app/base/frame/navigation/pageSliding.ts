import { slideStarting } from './slides'

/** Called when a page begins to close. Work that would make the animation stutter waits. */
export function pageSliding(): void {
  slideStarting()
}
