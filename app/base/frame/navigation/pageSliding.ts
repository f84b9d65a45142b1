import { slideStarting } from './slides'

/** Delays other work while a page is closing, because it would make the animation stutter. */
export function pageSliding(): void {
  slideStarting()
}
