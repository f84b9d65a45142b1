import { sha1 as sha1Digest } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@noble/hashes/utils.js'

export { bytesToHex }

const encoder = new TextEncoder()

/** An unpaired surrogate is encoded as U+FFFD. */
export function utf8Bytes(text: string): Uint8Array {
  return encoder.encode(text)
}

export function sha256Hex(text: string): string {
  return bytesToHex(sha256(utf8Bytes(text)))
}

export function sha1(bytes: Uint8Array): Uint8Array {
  return sha1Digest(bytes)
}
