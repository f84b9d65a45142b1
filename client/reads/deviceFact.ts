import { makeRead, type Read } from './makeRead'

/** One of the device's facts in this library, for screens that follow it. */
export function deviceFactRead(name: string): Read<{ value: string }> {
  return makeRead('SELECT value FROM client_state WHERE name = ?', [name])
}
