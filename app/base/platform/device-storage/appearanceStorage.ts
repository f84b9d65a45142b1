import type { AppearanceStorage } from '@fendles/design/theme/appearance'
import { phoneFacts } from './phoneFacts'

const storageKeys = { theme: 'pref_theme_preference', ground: 'pref_ground_preference' } as const

/** Errors are ignored, because the app has defaults. */
export const appearanceStorage: AppearanceStorage = {
  read(choice) {
    try {
      return phoneFacts.get(storageKeys[choice])
    } catch {
      return null
    }
  },
  write(choice, text) {
    try {
      phoneFacts.set(storageKeys[choice], text)
    } catch {
      // The new setting still applies until the app is restarted.
    }
  },
}
