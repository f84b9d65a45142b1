import type { LibraryClient } from '@fendles/client/library/libraryClient'

let connected: LibraryClient | null = null

export class PhoneClientNotOpenError extends Error {
  override name = 'PhoneClientNotOpenError'

  constructor() {
    super('Your library is not open yet. Try again in a moment.')
  }
}

export class AccountChangedError extends Error {
  override name = 'AccountChangedError'

  constructor() {
    super('The account changed. Open the note again.')
  }
}

export function connectPhoneClient(client: LibraryClient | null): void {
  connected = client
}

/**
 * The open library, for code outside of components. Call this before any `await`, because the
 * account may change while waiting.
 */
export function phoneClient(): LibraryClient {
  if (connected === null) throw new PhoneClientNotOpenError()
  return connected
}

export function phoneClientIfOpen(): LibraryClient | null {
  return connected
}

export function requireSameAccount(client: LibraryClient): void {
  if (client !== connected) throw new AccountChangedError()
}
