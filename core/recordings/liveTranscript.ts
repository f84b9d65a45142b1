import type { HeardMessage } from '../wire/liveTranscription'

/** The words of a recording as they come while somebody speaks. */
export type LiveTranscript = {
  settled: string
  /** The latest ones, which may still change. */
  unsettled: string
  /** Up to where the settled ones go; null before the first. */
  settledUntilMs: number | null
}

export const NOTHING_HEARD: LiveTranscript = { settled: '', unsettled: '', settledUntilMs: null }

export function hearMore(heard: LiveTranscript, message: HeardMessage): LiveTranscript {
  switch (message.message_type) {
    case 'partial_transcript':
      return { ...heard, unsettled: message.text.trim() }
    case 'committed_transcript_with_timestamps': {
      const last = message.words?.at(-1)
      return {
        settled: joined(heard.settled, message.text.trim()),
        unsettled: '',
        settledUntilMs: last ? Math.round(last.end * 1000) : heard.settledUntilMs,
      }
    }
    default:
      return heard
  }
}

export function allHeard({ settled, unsettled }: LiveTranscript): string {
  return joined(settled, unsettled)
}

function joined(...parts: string[]): string {
  return parts.filter((part) => part !== '').join(' ')
}
