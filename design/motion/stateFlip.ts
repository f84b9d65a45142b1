/** How long a control takes to show its new state: no time at all with reduced motion. */
export function stateFlipDurationMs(durationMs: number, reducedMotion: boolean): number {
  return reducedMotion ? 0 : durationMs
}
