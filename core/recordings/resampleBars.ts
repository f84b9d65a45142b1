/** How many bars are stored for drawing a recording's waveform. */
export const RECORDING_PEAK_COUNT = 256

/** Each bar shows the loudest level in its range. */
export function resampleBars(levels: readonly number[], count: number): number[] {
  if (levels.length === 0) return []
  return Array.from({ length: count }, (_, bar) => {
    const from = Math.floor((bar * levels.length) / count)
    const to = Math.max(from + 1, Math.floor(((bar + 1) * levels.length) / count))
    return Math.min(1, Math.max(0, ...levels.slice(from, to)))
  })
}
