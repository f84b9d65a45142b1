import { fnv1a } from '../values/fnv1a'
import { FENDLE_STATIONS, type FendleStation } from './stations'

/** A person's colour is derived from their id, so everyone sees the same one. */
export function personStation(id: string): FendleStation {
  const index = fnv1a(id) % FENDLE_STATIONS.length
  return FENDLE_STATIONS[index] ?? FENDLE_STATIONS[0]
}
