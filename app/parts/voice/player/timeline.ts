/** All recordings of a note, joined into one timeline. */
export type Timeline = { parts: TimelinePart[]; totalSeconds: number }

type TimelinePart = { recordingId: string; startsAt: number; seconds: number }

export type RecordingPosition = { recordingId: string; seconds: number }

export type TimedRecording = {
  id: string
  durationMs: number | null
}

export function timelineOf(recordings: readonly TimedRecording[]): Timeline {
  const parts: TimelinePart[] = []
  let totalSeconds = 0
  for (const { id, durationMs } of recordings) {
    const seconds = (durationMs ?? 0) / 1000
    parts.push({ recordingId: id, startsAt: totalSeconds, seconds })
    totalSeconds += seconds
  }
  return { parts, totalSeconds }
}

/** If `seconds` is beyond the end, returns the end of the last recording. */
export function recordingPositionAt(
  { parts }: Timeline,
  seconds: number,
): RecordingPosition | null {
  const part = parts.find(({ startsAt, seconds: length }) =>
    // A recording of unknown length takes up no time.
    length === 0 ? seconds <= startsAt : seconds < startsAt + length,
  )
  const heard = part ?? parts.at(-1)
  if (!heard) return null
  const within = Math.min(Math.max(0, seconds - heard.startsAt), heard.seconds)
  return { recordingId: heard.recordingId, seconds: within }
}

/** Converts a position in a recording to a second of the timeline. 0 if the recording is gone. */
export function secondsAt(
  { parts }: Timeline,
  { recordingId, seconds }: RecordingPosition,
): number {
  const part = parts.find((each) => each.recordingId === recordingId)
  return part ? part.startsAt + seconds : 0
}

export function recordingAfter({ parts }: Timeline, recordingId: string): string | null {
  const index = parts.findIndex((part) => part.recordingId === recordingId)
  return parts[index + 1]?.recordingId ?? null
}
