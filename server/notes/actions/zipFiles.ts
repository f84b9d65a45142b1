import { Zip, ZipPassThrough } from 'fflate'

export type ZippedFile = {
  /** Its place in the archive, with "/" between folders. */
  name: string
  changedAt: Date
  read(): AsyncIterable<Uint8Array> | Iterable<Uint8Array>
}

/**
 * Makes a zip archive piece by piece, so that large videos never stand in memory. Nothing is
 * compressed: pictures, sounds and videos are already.
 */
export async function* zipFiles(files: readonly ZippedFile[]): AsyncGenerator<Uint8Array> {
  const pieces: Uint8Array[] = []
  const zip = new Zip((error, piece) => {
    if (error) throw error
    pieces.push(piece)
  })
  for (const { name, changedAt, read } of files) {
    const file = new ZipPassThrough(name)
    file.mtime = changedAt
    zip.add(file)
    for await (const bytes of read()) {
      file.push(bytes)
      yield* pieces.splice(0)
    }
    file.push(new Uint8Array(0), true)
    yield* pieces.splice(0)
  }
  zip.end()
  yield* pieces
}
