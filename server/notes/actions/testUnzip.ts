import { unzipSync } from 'fflate'

/** Reads an archive with another program than the one that wrote it. */
export function unzip(archive: Uint8Array): Record<string, string> {
  const files = Object.entries(unzipSync(archive))
  return Object.fromEntries(files.map(([name, bytes]) => [name, Buffer.from(bytes).toString()]))
}
