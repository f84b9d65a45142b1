import { storedInstant } from '../dates/isoInstant'

/** Parses a stored time into milliseconds. Also accepts a space instead of "T", as databases write it. */
export function parseStoredTime(text: string): number | null {
  return storedInstant(text.replace(' ', 'T'))
}
