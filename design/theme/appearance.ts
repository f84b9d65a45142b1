import {
  type GroundPreference,
  type GroundTarget,
  groundTargetOf,
  parseGroundPreference,
} from '../grounds'
import type { ThemeMode } from '../palettes'

export type ThemePreference = 'system' | 'light' | 'dark'

export const THEME_PREFERENCE_OPTIONS: { value: ThemePreference; label: string }[] = [
  { value: 'system', label: 'System' },
  { value: 'light', label: 'Light' },
  { value: 'dark', label: 'Dark' },
]

/**
 * Stores the person's choices. Reading is synchronous and works before sign-in, so that the first frame already
 * has the right colours.
 */
export type AppearanceStorage = {
  read(choice: AppearanceChoice): string | null
  write(choice: AppearanceChoice, text: string): void
}
type AppearanceChoice = 'theme' | 'ground'

export type Appearance = { theme: ThemePreference; ground: GroundPreference }

export function readAppearance(storage: AppearanceStorage): Appearance {
  return {
    theme: parseThemePreference(storage.read('theme')),
    ground: parseGroundPreference(storage.read('ground')),
  }
}

function parseThemePreference(text: string | null): ThemePreference {
  return text === 'light' || text === 'dark' ? text : 'system'
}

export function resolveAppearance(
  { theme, ground }: Appearance,
  phone: { colorScheme: string | null | undefined; hour: number },
): { mode: ThemeMode; ground: GroundTarget } {
  return {
    mode: resolveThemeMode(theme, phone.colorScheme),
    ground: groundTargetOf(ground, phone.hour),
  }
}

function resolveThemeMode(
  preference: ThemePreference,
  colorScheme: string | null | undefined,
): ThemeMode {
  if (preference !== 'system') return preference
  return colorScheme === 'dark' ? 'dark' : 'light'
}
