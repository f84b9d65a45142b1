import type { HeardMessage } from '../wire/liveTranscription'

export type LiveTranscript = {
  settled: string
  /** The latest words, which may still change. */
  unsettled: string
  /** The time in the recording up to which the text is final. Null if unknown. */
  settledUntilMs: number | null
}

export const NOTHING_HEARD: LiveTranscript = { settled: '', unsettled: '', settledUntilMs: null }

export function addTranscriptMessage(
  transcript: LiveTranscript,
  message: HeardMessage,
): LiveTranscript {
  switch (message.message_type) {
    case 'partial_transcript':
      return { ...transcript, unsettled: message.text.trim() }
    case 'committed_transcript_with_timestamps': {
      const last = message.words?.at(-1)
      return {
        settled: joined(transcript.settled, message.text.trim()),
        unsettled: '',
        settledUntilMs: last ? Math.round(last.end * 1000) : transcript.settledUntilMs,
      }
    }
    default:
      return transcript
  }
}

export function liveTranscriptText({ settled, unsettled }: LiveTranscript): string {
  return joined(settled, unsettled)
}

function joined(...parts: string[]): string {
  return parts.filter((part) => part !== '').join(' ')
}
