/** The first and last day that each open calendar screen shows. */
const daysByScreen = new Map<symbol, readonly string[]>()

/** Call this when a screen shows these days. Returns a function to call when it no longer does. */
export function registerShownDays(days: readonly string[]): () => void {
  const screen = Symbol()
  daysByScreen.set(screen, days)
  return () => daysByScreen.delete(screen)
}

export function shownDays(): string[] {
  return [...daysByScreen.values()].flat()
}
