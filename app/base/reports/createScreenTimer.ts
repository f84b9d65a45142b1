export type ScreenVisit = { screen: string; duration_ms: number }

/** Time in the background doesn't count: leaving the app ends a visit, and returning begins another. */
export function createScreenTimer() {
  let current: string | null = null
  let since: number | null = null

  function pause(at: number): ScreenVisit | null {
    if (current === null || since === null) return null
    // Never negative, even if the clock was set back.
    const visit = { screen: current, duration_ms: Math.max(0, Math.round(at - since)) }
    since = null
    return visit
  }

  return {
    pause,
    resume(at: number): void {
      since ??= at
    },
    enter(screen: string, at: number): ScreenVisit | null {
      if (screen === current) return null
      const previous = pause(at)
      current = screen
      since = at
      return previous
    },
  }
}
