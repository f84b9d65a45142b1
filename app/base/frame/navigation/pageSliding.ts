import { slideStarting } from './slides'

/** A page begins to slide away: what would make it stutter waits. */
export function pageSliding(): void {
  slideStarting()
}
