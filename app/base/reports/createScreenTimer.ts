export type ScreenVisit = { screen: string; duration_ms: number }

/**
 * Measures how long screens are looked at. The times are in milliseconds since 1970. While the app
 * is away the clock stands still: the time before counts as a visit, and so does the time after.
 */
export function createScreenTimer() {
  let current: string | null = null
  let since: number | null = null

  /** Gives the visit that ends, if one was running. */
  function pause(at: number): ScreenVisit | null {
    if (current === null || since === null) return null
    // The device's clock may have been set back meanwhile.
    const visit = { screen: current, duration_ms: Math.max(0, Math.round(at - since)) }
    since = null
    return visit
  }

  return {
    pause,
    resume(at: number): void {
      since ??= at
    },
    /** Gives the visit of the screen that was left. */
    enter(screen: string, at: number): ScreenVisit | null {
      if (screen === current) return null
      const left = pause(at)
      current = screen
      since = at
      return left
    },
  }
}
