import * as Crypto from 'expo-crypto'

// Phones have no Web Crypto, which new ids and note documents need for random numbers.
if (!globalThis.crypto) {
  const { getRandomValues, randomUUID } = Crypto
  Object.assign(globalThis, { crypto: { getRandomValues, randomUUID } })
}

/** `metro.config.js` uses this file in place of `lib0/webcrypto`, which Yjs imports for note documents. */
export const getRandomValues = Crypto.getRandomValues
export const subtle = undefined
