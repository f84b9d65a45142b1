import { phoneFacts } from '../../base/platform/device-storage/phoneFacts'

const SEEN_KEY = 'brand_first_open_seen_v1'

/** The intro only plays at the very first start, and not at all if the phone is set to reduced motion. */
export function shouldShowFirstOpenIntro({ reduced }: { reduced: boolean }): boolean {
  try {
    if (phoneFacts.get(SEEN_KEY) !== null) return false
    phoneFacts.set(SEEN_KEY, '1')
    return !reduced
  } catch {
    // If nothing can be stored, the intro would play at every start.
    return false
  }
}
