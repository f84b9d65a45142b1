import type { GroundPreference } from '../grounds'
import { useAppearance } from './AppearanceProvider'
import type { ThemePreference } from './appearance'

export function useThemePreference() {
  const { chosen, choose } = useAppearance()
  return { preference: chosen.theme, set: (theme: ThemePreference) => choose({ theme }) }
}

export function useGroundPreference() {
  const { chosen, choose, hour } = useAppearance()
  return {
    preference: chosen.ground,
    hour,
    set: (ground: GroundPreference) => choose({ ground }),
  }
}
