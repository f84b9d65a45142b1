import type { AppearanceStorage } from '@fendles/design/theme/appearance'
import { deviceStore } from '../platform/deviceStore'

const facts = { theme: 'pref_theme_preference', ground: 'pref_ground_preference' } as const

/** Keeps the person's theme and ground on the phone. Neither is worth stopping the app for. */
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
      // The new look holds until the app starts again.
    }
  },
}
