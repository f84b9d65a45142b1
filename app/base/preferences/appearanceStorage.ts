import type { AppearanceStorage } from '@fendles/design/theme/appearance'
import { deviceStore } from '../platform/deviceStore'

const facts = { theme: 'pref_theme_preference', ground: 'pref_ground_preference' } as const

/** Stores the theme and background on the phone. Errors are ignored, because the app works without them. */
export const appearanceStorage: AppearanceStorage = {
  read(choice) {
    try {
      return deviceStore.get(facts[choice])
    } catch {
      return null
    }
  },
  write(choice, text) {
    try {
      deviceStore.set(facts[choice], text)
    } catch {
      // The new setting still applies until the app is restarted.
    }
  },
}
