import { TRANSCRIBE_SAMPLE_RATE } from '../limits/limits'

/** Averages samples to avoid aliasing. */
export function createResampler(
  microphoneRate: number,
): (samples: Float32Array) => Int16Array<ArrayBuffer> {
  const step = microphoneRate / TRANSCRIBE_SAMPLE_RATE
  let sum = 0
  let count = 0
  /** How many input samples are still needed for the next output sample. */
  let samplesNeeded = step
  return (samples) => {
    const output = new Int16Array(Math.ceil(samples.length / step) + 1)
    let length = 0
    for (const sample of samples) {
      sum += sample
      count++
      samplesNeeded--
      while (samplesNeeded <= 0) {
        output[length++] = toInt16(sum / count)
        samplesNeeded += step
        if (samplesNeeded > 0) {
          sum = 0
          count = 0
        }
      }
    }
    return output.slice(0, length)
  }
}

function toInt16(sample: number): number {
  return Math.round(Math.min(1, Math.max(-1, sample)) * 32767)
}
