/** The days that calendar screens show just now, each under the screen that shows it. */
const shown = new Map<symbol, readonly string[]>()

/** Gives the way to say that the screen shows them no more. */
export function showDays(days: readonly string[]): () => void {
  const screen = Symbol()
  shown.set(screen, days)
  return () => shown.delete(screen)
}

export function shownDays(): string[] {
  return [...shown.values()].flat()
}
