export type ScreenVisit = { screen: string; duration_ms: number }

/**
 * Measures how long screens are visible, in milliseconds since 1970. While the app is in the background, the time
 * doesn't count: that ends one visit, and the return begins another.
 */
export function createScreenTimer() {
  let current: string | null = null
  let since: number | null = null

  /** Ends the current visit and returns it. */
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
    /** Starts a visit and returns the previous one. */
    enter(screen: string, at: number): ScreenVisit | null {
      if (screen === current) return null
      const left = pause(at)
      current = screen
      since = at
      return left
    },
  }
}
