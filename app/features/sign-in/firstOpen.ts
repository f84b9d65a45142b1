import { deviceStore } from '../../base/platform/deviceStore'

const SEEN_KEY = 'brand_first_open_seen_v1'

/** Whether to play the intro. It plays once per installation, unless the phone is set to reduced motion. */
export function shouldShowFirstOpenIntro({ reduced }: { reduced: boolean }): boolean {
  try {
    if (deviceStore.get(SEEN_KEY) !== null) return false
    deviceStore.set(SEEN_KEY, '1')
    return !reduced
  } catch {
    // If this can't be stored, never play the intro. Otherwise it could play at every start.
    return false
  }
}
