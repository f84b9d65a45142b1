/** Reads base64 and its form for addresses, with or without the closing "=". */
export function bytesOfBase64(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text.replaceAll('-', '+').replaceAll('_', '/'))
  return Uint8Array.from(characters, (character) => character.charCodeAt(0))
}

/** A call can't have more arguments than this everywhere. */
const SLICE = 32_768

export function base64OfBytes(bytes: Uint8Array): string {
  let characters = ''
  for (let start = 0; start < bytes.length; start += SLICE) {
    characters += String.fromCharCode(...bytes.subarray(start, start + SLICE))
  }
  return btoa(characters)
}
