/** The recordings of a note, played one after the other. */
export type Timeline = { parts: TimelinePart[]; totalSeconds: number }

type TimelinePart = { recordingId: string; startsAt: number; seconds: number }

/** A second within one recording. */
export type Moment = { recordingId: string; seconds: number }

export type TimedRecording = {
  id: string
  /** Null while nobody knows. */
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

/** What is heard at a second of the whole; the end of the last recording when it is over. */
export function momentAt({ parts }: Timeline, seconds: number): Moment | null {
  const part = parts.find(({ startsAt, seconds: length }) =>
    // One of unknown length has only its beginning.
    length === 0 ? seconds <= startsAt : seconds < startsAt + length,
  )
  const heard = part ?? parts.at(-1)
  if (!heard) return null
  const within = Math.min(Math.max(0, seconds - heard.startsAt), heard.seconds)
  return { recordingId: heard.recordingId, seconds: within }
}

/** The second of the whole at which something is heard; 0 when its recording is gone. */
export function secondsAt({ parts }: Timeline, { recordingId, seconds }: Moment): number {
  const part = parts.find((each) => each.recordingId === recordingId)
  return part ? part.startsAt + seconds : 0
}

export function recordingAfter({ parts }: Timeline, recordingId: string): string | null {
  const index = parts.findIndex((part) => part.recordingId === recordingId)
  return parts[index + 1]?.recordingId ?? null
}
