import { TRANSCRIBE_SAMPLE_RATE } from '../limits/limits'

// Recordings are WAV files with one channel of 16-bit samples.

export const WAV_HEADER_BYTES = 44
const BYTES_PER_SECOND = TRANSCRIBE_SAMPLE_RATE * 2

/** Without a size, as during a recording, the header describes an empty file. */
export function wavHeader(fileSize = WAV_HEADER_BYTES): Uint8Array<ArrayBuffer> {
  const header = new DataView(new ArrayBuffer(WAV_HEADER_BYTES))
  const text = (at: number, letters: string) => {
    for (const [index, letter] of [...letters].entries()) {
      header.setUint8(at + index, letter.charCodeAt(0))
    }
  }
  text(0, 'RIFF')
  header.setUint32(4, fileSize - 8, true)
  text(8, 'WAVEfmt ')
  header.setUint32(16, 16, true)
  header.setUint16(20, 1, true)
  header.setUint16(22, 1, true)
  header.setUint32(24, TRANSCRIBE_SAMPLE_RATE, true)
  header.setUint32(28, BYTES_PER_SECOND, true)
  header.setUint16(32, 2, true)
  header.setUint16(34, 16, true)
  text(36, 'data')
  header.setUint32(40, fileSize - WAV_HEADER_BYTES, true)
  return new Uint8Array(header.buffer)
}

export function wavDurationMs(fileSize: number): number {
  return Math.round((Math.max(0, fileSize - WAV_HEADER_BYTES) / BYTES_PER_SECOND) * 1000)
}
