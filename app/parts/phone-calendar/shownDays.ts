/** The first and last visible day of each calendar screen. */
const shown = new Map<symbol, readonly string[]>()

/** Call this when a screen shows these days. Returns a function to call when it no longer does. */
export function showDays(days: readonly string[]): () => void {
  const screen = Symbol()
  shown.set(screen, days)
  return () => shown.delete(screen)
}

export function shownDays(): string[] {
  return [...shown.values()].flat()
}
