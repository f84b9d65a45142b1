import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import { soundPath } from '@fendles/core/files/filePaths'
import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import { RECORDING_PEAK_COUNT, resampleBars } from '@fendles/core/recordings/resampleBars'
import { WAV_HEADER_BYTES, wavDurationMs, wavHeader } from '@fendles/core/recordings/wavFile'
import { joinSamples } from './joinSamples'

/** One second of sound. Only about this much is lost if the app is killed. */
const SAMPLES_PER_WRITE = TRANSCRIBE_SAMPLE_RATE

/** Writes the sound to a file while it is being recorded. */
export function createSoundFile(
  files: Pick<LibraryFiles, 'write' | 'remove'>,
  recordingId: string,
  /** Called if writing fails, usually because the device is full. What was written until then is kept. */
  onFull: (error: unknown) => void,
) {
  const path = soundPath(recordingId)
  const levels: number[] = []
  let waiting: Int16Array[] = []
  let waitingLength = 0
  let byteSize = 0
  let isFull = false
  let writing = append(wavHeader())

  async function append(bytes: Uint8Array<ArrayBuffer>): Promise<void> {
    try {
      await files.write(path, bytes, byteSize === 0 ? undefined : byteSize)
      byteSize += bytes.length
    } catch (error) {
      isFull = true
      onFull(error)
    }
  }

  function writeWaiting(): Promise<void> {
    const bytes = new Uint8Array(joinSamples(waiting).buffer)
    waiting = []
    waitingLength = 0
    writing = writing.then(() => (isFull ? undefined : append(bytes)))
    return writing
  }

  return {
    add(samples: Int16Array, level: number): void {
      levels.push(level)
      waiting.push(samples)
      waitingLength += samples.length
      if (waitingLength >= SAMPLES_PER_WRITE) void writeWaiting()
    },

    async finish() {
      await writeWaiting()
      if (byteSize <= WAV_HEADER_BYTES) return null
      // The header contains the length, which is only known now.
      await files.write(path, wavHeader(byteSize), 0)
      return {
        byteSize,
        durationMs: wavDurationMs(byteSize),
        peaks: resampleBars(levels, RECORDING_PEAK_COUNT),
      }
    },

    async remove(): Promise<void> {
      await writing
      await files.remove(path)
    },
  }
}
