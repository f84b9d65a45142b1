/** So many that a file is often cut off in its middle. */
export function testFileBytes(word: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(word.repeat(20_000))
}
