import * as Crypto from 'expo-crypto'

// Phones have no Web Crypto, which new ids and note documents need for random numbers.
if (!globalThis.crypto) {
  const { getRandomValues, randomUUID } = Crypto
  Object.assign(globalThis, { crypto: { getRandomValues, randomUUID } })
}

/** Replaces the Web Crypto import of the library for note documents (see metro.config.js). */
export const getRandomValues = Crypto.getRandomValues
export const subtle = undefined
