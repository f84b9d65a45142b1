/** How long a control's state change is animated: not at all with reduced motion. */
export function stateFlipDurationMs(durationMs: number, reducedMotion: boolean): number {
  return reducedMotion ? 0 : durationMs
}
