import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { useColorScheme } from 'react-native'
import { type GroundTarget, millisUntilNextHour, serializeGroundPreference } from '../grounds'
import type { ThemeMode } from '../palettes'
import {
  type Appearance,
  type AppearanceStorage,
  readAppearance,
  resolveAppearance,
} from './appearance'
import { type DesignTheme, themeFor } from './designTheme'
import { FocusRing } from './FocusRing'

type AppearanceContext = {
  chosen: Appearance
  choose(change: Partial<Appearance>): void
  /** The local hour, 0 to 23. */
  hour: number
  mode: ThemeMode
  ground: GroundTarget
  designTheme: DesignTheme
}

const AppearanceContext = createContext<AppearanceContext | null>(null)

/** Colours everything inside it as the person chose, and redraws it when they choose anew. */
export function AppearanceProvider(props: { storage: AppearanceStorage; children: ReactNode }) {
  const { storage, children } = props
  const [chosen, setChosen] = useState(() => readAppearance(storage))
  const colorScheme = useColorScheme()
  const hour = useLocalHour()
  const { mode, ground } = resolveAppearance(chosen, { colorScheme, hour })
  const designTheme = themeFor(mode, ground)

  const choose = (change: Partial<Appearance>) => {
    setChosen((before) => ({ ...before, ...change }))
    if (change.theme) storage.write('theme', change.theme)
    if (change.ground) storage.write('ground', serializeGroundPreference(change.ground))
  }

  return (
    <AppearanceContext value={{ chosen, choose, hour, mode, ground, designTheme }}>
      <FocusRing color={designTheme.color.accent} />
      {children}
    </AppearanceContext>
  )
}

export function useAppearance(): AppearanceContext {
  const appearance = useContext(AppearanceContext)
  if (appearance === null) throw new Error('Themes need an AppearanceProvider around them.')
  return appearance
}

function useLocalHour(): number {
  const [now, setNow] = useState(() => new Date())
  useEffect(() => {
    const turn = setTimeout(() => setNow(new Date()), millisUntilNextHour(now))
    return () => clearTimeout(turn)
  }, [now])
  return now.getHours()
}
