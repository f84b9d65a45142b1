import {
  readDeviceState,
  readDeviceStates,
  readDeviceStatesWithPrefix,
} from '@fendles/client/database/clientState'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { changeDeviceState, type DeviceStateChange } from '@fendles/client/writes/deviceState'
import { PhoneClientNotOpenError, phoneClient } from './phoneClient'

// Facts of the signed-in account that stay on this phone, in its library file. Work that lasts
// passes the library it began with: another account's may be open by the time it ends.

export async function readFact(name: string, client = phoneClient()): Promise<string | null> {
  return readDeviceState(client.db, name)
}

/** Names without a value are missing from the map. */
export async function readFacts(
  names: string[],
  client = phoneClient(),
): Promise<Map<string, string>> {
  return readDeviceStates(client.db, names)
}

export async function readFactsWithPrefix(
  prefix: string,
  client = phoneClient(),
): Promise<Map<string, string>> {
  return readDeviceStatesWithPrefix(client.db, prefix)
}

export function writeFact(name: string, value: string, client?: LibraryClient): Promise<void> {
  return changeFacts((facts) => facts.set(name, value), client)
}

export function removeFact(name: string, client?: LibraryClient): Promise<void> {
  return changeFacts((facts) => facts.remove(name), client)
}

/** Changes several facts, all or none. */
export async function changeFacts<Result>(
  change: (facts: DeviceStateChange) => Promise<Result>,
  client = phoneClient(),
): Promise<Result> {
  const { userId } = client
  if (userId === null) throw new PhoneClientNotOpenError()
  return changeDeviceState(client.db, userId, change)
}
