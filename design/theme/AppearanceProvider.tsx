import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { AppState } from 'react-native'
import { type GroundTarget, serializeGroundPreference } from '../grounds'
import type { ThemeMode } from '../palettes'
import {
  type Appearance,
  type AppearanceStorage,
  readAppearance,
  resolveAppearance,
} from './appearance'
import { PageStyle } from './PageStyle'
import { type Theme, themeFor } from './theme'
import { useColorScheme } from './useColorScheme'

type AppearanceContext = {
  chosen: Appearance
  choose(change: Partial<Appearance>): void
  /** The local hour, 0 to 23. */
  hour: number
  mode: ThemeMode
  ground: GroundTarget
  theme: Theme
}

const AppearanceContext = createContext<AppearanceContext | null>(null)

export function AppearanceProvider(props: { storage: AppearanceStorage; children: ReactNode }) {
  const { storage, children } = props
  const [chosen, setChosen] = useState(() => readAppearance(storage))
  const colorScheme = useColorScheme()
  const hour = useLocalHour()
  const { mode, ground } = resolveAppearance(chosen, { colorScheme, hour })
  const theme = themeFor(mode, ground)

  const choose = (change: Partial<Appearance>) => {
    setChosen((before) => ({ ...before, ...change }))
    if (change.theme) storage.write('theme', change.theme)
    if (change.ground) storage.write('ground', serializeGroundPreference(change.ground))
  }

  return (
    <AppearanceContext value={{ chosen, choose, hour, mode, ground, theme }}>
      <PageStyle ring={theme.color.accent} ground={theme.color.ground} />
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
  const [hour, setHour] = useState(currentHour)
  useEffect(() => {
    const update = () => setHour(currentHour())
    // Checks often instead of waiting an hour, because timers stop while the device is asleep.
    const timer = setInterval(update, 30_000)
    const subscription = AppState.addEventListener('change', update)
    return () => {
      clearInterval(timer)
      subscription.remove()
    }
  }, [])
  return hour
}

function currentHour(): number {
  return new Date().getHours()
}
