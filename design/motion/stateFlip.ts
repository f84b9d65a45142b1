export function stateFlipDurationMs(durationMs: number, reducedMotion: boolean): number {
  return reducedMotion ? 0 : durationMs
}
