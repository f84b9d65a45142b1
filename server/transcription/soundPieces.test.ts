import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { WAV_HEADER_BYTES, wavHeader } from '@fendles/core/recordings/wavFile'
import { expect, test } from 'vitest'
import { soundPieces } from './soundPieces'

test('splits a long recording at pauses without losing anything', async () => {
  const samples = new Int16Array(9 * 60 * TRANSCRIBE_SAMPLE_RATE)
  for (let at = 0; at < samples.length; at++) samples[at] = at % 2000
  const pause = { from: 472 * TRANSCRIBE_SAMPLE_RATE, to: 473 * TRANSCRIBE_SAMPLE_RATE }
  samples.fill(0, pause.from, pause.to)
  const folder = mkdtempSync(join(tmpdir(), 'fendles-sound-'))
  const path = join(folder, 'long.wav')
  const header = wavHeader(WAV_HEADER_BYTES + samples.byteLength)
  writeFileSync(path, Buffer.concat([header, new Uint8Array(samples.buffer)]))

  const pieces = await Array.fromAsync(soundPieces(path))
  rmSync(folder, { recursive: true })
  expect(pieces).toHaveLength(2)
  const cut = (pieces[1]?.startSeconds ?? 0) * TRANSCRIBE_SAMPLE_RATE
  expect(cut).toBeGreaterThan(pause.from)
  expect(cut).toBeLessThan(pause.to)
  const joined = Buffer.concat(
    pieces.map((piece) => Buffer.from(new Uint8Array(new Int16Array(piece.samples).buffer))),
  )
  expect(joined.equals(Buffer.from(samples.buffer))).toBe(true)
})
