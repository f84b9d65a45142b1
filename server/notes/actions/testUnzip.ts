import { unzipSync } from 'fflate'

/** Reads a zip archive with a separate program, to check that others can open it. */
export function unzip(archive: Uint8Array): Record<string, string> {
  const files = Object.entries(unzipSync(archive))
  return Object.fromEntries(files.map(([name, bytes]) => [name, Buffer.from(bytes).toString()]))
}
