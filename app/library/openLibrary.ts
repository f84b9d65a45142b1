import type { LibraryDatabase } from '@fendles/client/database/port'

/** The signed-in account's library on this phone. */
export type OpenLibrary = { db: LibraryDatabase; userId: string }

let current: OpenLibrary | null = null

export class PhoneClientNotOpenError extends Error {
  override name = 'PhoneClientNotOpenError'

  constructor() {
    super('Your library is not open yet. Try again in a moment.')
  }
}

/** For the phone runtime, when a library has opened, and with null before it closes. */
export function setOpenLibrary(library: OpenLibrary | null): void {
  current = library
}

export function getOpenLibrary(): OpenLibrary | null {
  return current
}

export function requireOpenLibrary(): OpenLibrary {
  if (current === null) throw new PhoneClientNotOpenError()
  return current
}
