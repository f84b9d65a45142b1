import { deviceStore } from '../../base/platform/deviceStore'

const SEEN = 'brand_first_open_seen_v1'

/** Whether the intro plays: the first time an install opens, unless the phone asks for less motion. */
export function shouldShowFirstOpenIntro({ reduced }: { reduced: boolean }): boolean {
  try {
    if (deviceStore.get(SEEN) !== null) return false
    deviceStore.set(SEEN, '1')
    return !reduced
  } catch {
    // An intro that might play at every start is worse than none.
    return false
  }
}
