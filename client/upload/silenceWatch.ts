/** Tells since when the server has let requests run into nothing. */
export function createSilenceWatch() {
  let sinceMs: number | null = null
  // A large request may simply have been too much. One operation always fits.
  let isConfirmed = false

  function end(): void {
    sinceMs = null
    isConfirmed = false
  }

  return {
    answered: end,
    /** Without a network, the server can't be blamed. */
    offline: end,
    timedOut({ ops, startedAtMs }: { ops: number; startedAtMs: number }): void {
      sinceMs ??= startedAtMs
      if (ops <= 1) isConfirmed = true
    },
    /** Time that the device slept through is no silence. */
    restart(ms: number): void {
      if (sinceMs !== null) sinceMs = ms
    },
    since: (): number | null => (isConfirmed ? sinceMs : null),
  }
}
