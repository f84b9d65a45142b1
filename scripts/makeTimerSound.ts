import { writeFileSync } from 'node:fs'

// Creates the sound of timers: a chime of three bells, repeated long enough for the cook to walk back to the stove. It
// is a WAV file, because iPhones don't play MP3 files for notifications.

const RATE = 11_025
const SECONDS = 12
const CHIME_SECONDS = 1.5
const BELLS = [
  { at: 0, hertz: 1046.5 },
  { at: 0.16, hertz: 1318.5 },
  { at: 0.32, hertz: 1568 },
]

function sampleAt(seconds: number): number {
  const chime = seconds % CHIME_SECONDS
  return BELLS.reduce((sum, { at, hertz }) => {
    const since = chime - at
    if (since < 0) return sum
    const wave = (times: number) => Math.sin(2 * Math.PI * hertz * times * since)
    const strike = Math.min(1, since / 0.004)
    return sum + strike * Math.exp(-5 * since) * (wave(1) + 0.3 * wave(2))
  }, 0)
}

const samples = Int16Array.from({ length: RATE * SECONDS }, (_, index) => {
  const seconds = index / RATE
  const fadeOut = Math.min(1, (SECONDS - seconds) / 0.05)
  return Math.round(12_000 * fadeOut * sampleAt(seconds))
})

const header = Buffer.alloc(44)
header.write('RIFF', 0)
header.writeUInt32LE(36 + samples.byteLength, 4)
header.write('WAVEfmt ', 8)
header.writeUInt32LE(16, 16)
header.writeUInt16LE(1, 20)
header.writeUInt16LE(1, 22)
header.writeUInt32LE(RATE, 24)
header.writeUInt32LE(RATE * 2, 28)
header.writeUInt16LE(2, 32)
header.writeUInt16LE(16, 34)
header.write('data', 36)
header.writeUInt32LE(samples.byteLength, 40)

const file = new URL('../app/assets/timer.wav', import.meta.url)
writeFileSync(file, Buffer.concat([header, Buffer.from(samples.buffer)]))
