import { sha1 } from '@noble/hashes/legacy.js'
import { sha256 } from '@noble/hashes/sha2.js'
import { bytesToHex } from '@noble/hashes/utils.js'

export { bytesToHex, sha1 }

const encoder = new TextEncoder()

/** An unpaired surrogate is encoded as U+FFFD. */
export function utf8Bytes(text: string): Uint8Array {
  return encoder.encode(text)
}

export function sha256Hex(text: string): string {
  return bytesToHex(sha256(utf8Bytes(text)))
}
