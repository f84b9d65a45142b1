/** Tracks when the server stopped responding. */
export function createSilenceWatch() {
  let sinceMs: number | null = null
  // True once a request with a single operation has timed out. A larger one may just have been too much for the server.
  let isConfirmed = false

  function end(): void {
    sinceMs = null
    isConfirmed = false
  }

  return {
    answered: end,
    /** Without a network, a missing response isn't the server's fault. */
    offline: end,
    timedOut({ ops, startedAtMs }: { ops: number; startedAtMs: number }): void {
      sinceMs ??= startedAtMs
      if (ops <= 1) isConfirmed = true
    },
    /** Call this after the device was asleep or offline, because that time doesn't count as silence. */
    restart(nowMs: number): void {
      if (sinceMs !== null) sinceMs = nowMs
    },
    since: (): number | null => (isConfirmed ? sinceMs : null),
  }
}
