import { PhoneClientNotOpenError } from '../preferences/preferences'

/** The device facts of one open library. */
export type LibraryFacts = {
  readFact(name: string): Promise<string | null>
  writeFact(name: string, value: string): Promise<void>
}

let connected: LibraryFacts | null = null

/** For the phone runtime, when a library opens, and with null when it closes. */
export function connectLibraryFacts(facts: LibraryFacts | null): void {
  connected = facts
}

export function libraryFacts(): LibraryFacts {
  if (connected === null) throw new PhoneClientNotOpenError()
  return connected
}
