/** Longer argument lists overflow the stack. */
const SLICE = 32_768

export function bytesToBase64(bytes: Uint8Array): string {
  let characters = ''
  for (let at = 0; at < bytes.length; at += SLICE) {
    characters += String.fromCharCode(...bytes.subarray(at, at + SLICE))
  }
  return btoa(characters)
}

/** Throws on text that isn't base64. */
export function base64ToBytes(text: string): Uint8Array<ArrayBuffer> {
  const characters = atob(text)
  // Whole notes come this way, for which `Uint8Array.from` takes ten times as long.
  const bytes = new Uint8Array(characters.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = characters.charCodeAt(at)
  return bytes
}
