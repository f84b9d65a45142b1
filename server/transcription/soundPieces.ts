import { open } from 'node:fs/promises'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/ids/limits'
import { soundLevel } from '@fendles/core/recordings/soundLevel'
import { WAV_HEADER_BYTES } from '@fendles/core/recordings/wavFile'

/** Models take no long files, and a server has better uses for its memory. */
const MAX_PIECE_SAMPLES = 8 * 60 * TRANSCRIBE_SAMPLE_RATE
/** A piece ends in a pause, which is looked for in its last seconds. */
const SEARCHED = 15 * TRANSCRIBE_SAMPLE_RATE
const WINDOW = TRANSCRIBE_SAMPLE_RATE / 5

/** What is louder may be speech. Models hear words in plain silence, too. */
const SPEECH_LEVEL = 0.25

type SoundPiece = { samples: Int16Array; startSeconds: number }

/** The sound of a recording, a few minutes at a time. */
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
  for (let at = 0; at < samples.length; at += WINDOW) {
    if (soundLevel(samples.subarray(at, at + WINDOW)) > SPEECH_LEVEL) return true
  }
  return false
}

function pauseIn(samples: Int16Array): number {
  let quietest = { at: samples.length, level: Number.POSITIVE_INFINITY }
  for (let at = samples.length - SEARCHED; at + WINDOW <= samples.length; at += WINDOW) {
    const level = soundLevel(samples.subarray(at, at + WINDOW))
    if (level < quietest.level) quietest = { at: at + WINDOW / 2, level }
  }
  return quietest.at
}
