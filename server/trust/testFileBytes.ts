/** Large enough that an upload is often interrupted in the middle. */
export function testFileBytes(word: string): Uint8Array<ArrayBuffer> {
  return new TextEncoder().encode(word.repeat(20_000))
}
