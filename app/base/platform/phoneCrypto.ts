import * as Crypto from 'expo-crypto'

// Phones have no Web Crypto, and new ids and note documents draw their chance from it.
if (!globalThis.crypto) {
  const { getRandomValues, randomUUID } = Crypto
  Object.assign(globalThis, { crypto: { getRandomValues, randomUUID } })
}

/** What the note documents' library takes in place of its own Web Crypto (see metro.config.js). */
export const getRandomValues = Crypto.getRandomValues
export const subtle = undefined
