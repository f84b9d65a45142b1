import { FENDLE_STATIONS, type FendleStation } from './stations'

/** A person's colour follows from their id, so everybody sees them in the same one. */
export function personStation(id: string): FendleStation {
  const place = fnv1a(id) % FENDLE_STATIONS.length
  return FENDLE_STATIONS[place] ?? FENDLE_STATIONS[0]
}

/** The 32-bit hash, over UTF-16 code units. */
function fnv1a(text: string): number {
  let hash = 2_166_136_261
  for (let i = 0; i < text.length; i++) {
    hash = Math.imul(hash ^ text.charCodeAt(i), 16_777_619)
  }
  return hash >>> 0
}
