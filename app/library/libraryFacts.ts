import { readDeviceState, readDeviceStates } from '@fendles/client/database/clientState'
import { writeDeviceState } from '@fendles/client/writes/deviceState'
import { requireOpenLibrary } from './openLibrary'

// Facts of the signed-in account that stay on this phone, in its library file. Work that lasts
// passes the library it began with: another account's may be open by the time it ends.

export async function readFact(
  name: string,
  { db } = requireOpenLibrary(),
): Promise<string | null> {
  return readDeviceState(db, name)
}

/** Names without a value are missing from the map. */
export async function readFacts(
  names: string[],
  { db } = requireOpenLibrary(),
): Promise<Map<string, string>> {
  return readDeviceStates(db, names)
}

export async function writeFact(
  name: string,
  value: string,
  { db, userId } = requireOpenLibrary(),
): Promise<void> {
  await writeDeviceState(db, userId, name, value)
}
