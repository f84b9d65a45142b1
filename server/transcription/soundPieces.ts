import { open } from 'node:fs/promises'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { soundLevel } from '@fendles/core/recordings/soundLevel'
import { WAV_HEADER_BYTES } from '@fendles/core/recordings/wavFile'

/** Models reject very long sound, which would also need too much memory. */
const MAX_PIECE_SAMPLES = 8 * 60 * TRANSCRIBE_SAMPLE_RATE
/** Each piece except the last ends at the quietest moment in its last seconds. */
const PAUSE_SEARCH_SAMPLES = 15 * TRANSCRIBE_SAMPLE_RATE
/** Loudness is measured in windows of this length. */
export const WINDOW_SAMPLES = TRANSCRIBE_SAMPLE_RATE / 5

/** Louder sound may be speech. Sound without speech isn't sent, because models make up words for silence. */
const SPEECH_LEVEL = 0.25

type SoundPiece = { samples: Int16Array; startSeconds: number }

export async function* soundPieces(path: string): AsyncGenerator<SoundPiece> {
  const file = await open(path)
  try {
    const { size } = await file.stat()
    const total = Math.floor((size - WAV_HEADER_BYTES) / 2)
    let from = 0
    while (from < total) {
      const samples = new Int16Array(Math.min(MAX_PIECE_SAMPLES, total - from))
      const bytes = new Uint8Array(samples.buffer)
      await file.read(bytes, 0, bytes.length, WAV_HEADER_BYTES + 2 * from)
      const isLast = from + samples.length === total
      const piece = isLast ? samples : samples.subarray(0, pauseIn(samples))
      yield { samples: piece, startSeconds: from / TRANSCRIBE_SAMPLE_RATE }
      from += piece.length
    }
  } finally {
    await file.close()
  }
}

export function mayBeSpeech(samples: Int16Array): boolean {
  for (let at = 0; at < samples.length; at += WINDOW_SAMPLES) {
    if (soundLevel(samples.subarray(at, at + WINDOW_SAMPLES)) > SPEECH_LEVEL) return true
  }
  return false
}

function pauseIn(samples: Int16Array): number {
  let quietest = { at: samples.length, level: Number.POSITIVE_INFINITY }
  for (
    let at = samples.length - PAUSE_SEARCH_SAMPLES;
    at + WINDOW_SAMPLES <= samples.length;
    at += WINDOW_SAMPLES
  ) {
    const level = soundLevel(samples.subarray(at, at + WINDOW_SAMPLES))
    if (level < quietest.level) quietest = { at: at + WINDOW_SAMPLES / 2, level }
  }
  return quietest.at
}
