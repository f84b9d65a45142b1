import { storedInstant } from '../dates/isoInstant'

/** Milliseconds of a stored time, also of one written with a space as databases do. */
export function readTime(text: string): number | null {
  return storedInstant(text.replace(' ', 'T'))
}
