import type { ThemeMode } from '../palettes'

let mode: ThemeMode = 'light'

/** Alerts are drawn outside the app's screens, but should match their light or dark mode. */
export function alertMode(): ThemeMode {
  return mode
}

export function setAlertMode(next: ThemeMode): void {
  mode = next
}
