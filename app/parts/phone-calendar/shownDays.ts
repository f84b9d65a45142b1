/** The first and last day that each open calendar screen shows. */
const daysByScreen = new Map<symbol, readonly string[]>()

/** Takes the first and last day on a screen. The returned function removes them again. */
export function registerShownDays(days: readonly string[]): () => void {
  const screen = Symbol()
  daysByScreen.set(screen, days)
  return () => daysByScreen.delete(screen)
}

export function shownDays(): string[] {
  return [...daysByScreen.values()].flat()
}
