import type { ThemeMode } from '../palettes'

let mode: ThemeMode = 'light'

/** Alerts are drawn outside the app's screens, but in their mode. */
export function alertMode(): ThemeMode {
  return mode
}

export function setAlertMode(next: ThemeMode): void {
  mode = next
}
