import { planWithoutBase } from './mergeWithoutBase'

/** Adds typing that wasn't saved in time to a text that has changed since. Keeps what was written in both. */
export function mergeTyped(stored: string, typed: string): string {
  // The range is the part of `stored` that must not be deleted, which is all of it.
  return planWithoutBase(stored, typed, [[0, stored.length]]).result
}

/** For titles and other texts without line breaks. */
export function mergeTypedLine(stored: string, typed: string): string {
  const merged = mergeTyped(stored, typed)
  return merged.includes('\n') ? `${stored} ${typed}` : merged
}
