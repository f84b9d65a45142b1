import { resampleBars } from '@fendles/core/recordings/resampleBars'
import { at } from '@fendles/core/values/at'
import { type TimedRecording, timelineOf } from './timeline'

/** In points. */
export const WAVEFORM = { height: 28, barWidth: 3, gap: 2 }

export type DrawnRecording = TimedRecording & {
  /** The volume over the recording's length, from 0 to 1. Empty if unknown. */
  peaks: readonly number[]
}

/**
 * The height of each bar, from 0 to 1. All bars cover the same length of time. Null marks the gap before the next
 * recording.
 */
export function waveformBars(
  recordings: readonly DrawnRecording[],
  count: number,
): (number | null)[] {
  const { parts, totalSeconds } = timelineOf(recordings)
  const barAt = (seconds: number) =>
    totalSeconds === 0 ? 0 : Math.round((seconds / totalSeconds) * count)
  const bars = recordings.flatMap(({ peaks }, index) => {
    const { startsAt, seconds } = at(parts, index)
    const room = barAt(startsAt + seconds) - barAt(startsAt)
    const levels: (number | null)[] = resampleBars(peaks, room)
    if (levels.length === 0) levels.push(...Array<number>(room).fill(0))
    if (index > 0 && room > 1) levels[0] = null
    return levels
  })
  return bars.length > 0 ? bars : Array<number>(count).fill(0)
}
