import { shake256 } from '@noble/hashes/sha3.js'
import { base64OfBytes, bytesOfBase64 } from './base64'

/** Comes before the text. With another key, something else would be there. */
const START = 'text:'

/** Makes text unreadable for everyone who doesn't know `key`. */
export function maskText(text: string, key: string): string {
  return base64OfBytes(applyKey(new TextEncoder().encode(START + text), key))
}

/** Returns null if the text was masked with another key. */
export function unmaskText(masked: string, key: string): string | null {
  const text = new TextDecoder().decode(applyKey(bytesOfBase64(masked), key))
  return text.startsWith(START) ? text.slice(START.length) : null
}

/** Applying the same key again restores the bytes. */
function applyKey(bytes: Uint8Array, key: string): Uint8Array {
  const mask = shake256(new TextEncoder().encode(key), { dkLen: bytes.length })
  return bytes.map((byte, index) => byte ^ (mask[index] ?? 0))
}
