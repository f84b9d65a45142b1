// The volume of speech for a level meter, from 0 (silence) to 1.

const FLOOR_DB = -60
const CEILING_DB = -6
/** A meter rises quickly with the voice and falls slowly. */
const RISE_MS = 60
const FALL_MS = 240

export function soundLevel(samples: Int16Array): number {
  if (samples.length === 0) return 0
  let sum = 0
  for (const sample of samples) sum += (sample / 32768) ** 2
  const decibels = 10 * Math.log10(sum / samples.length)
  return within01((decibels - FLOOR_DB) / (CEILING_DB - FLOOR_DB))
}

export function nextMeterLevel(before: number, level: number, elapsedMs: number): number {
  if (elapsedMs <= 0) return level
  const pace = level > before ? RISE_MS : FALL_MS
  return before + (level - before) * (1 - Math.exp(-elapsedMs / pace))
}

const within01 = (level: number) => Math.min(1, Math.max(0, level))
