import { unzipSync } from 'fflate'

/** Uses `fflate` to check that other programs can open what `zipFiles` writes. */
export function unzip(archive: Uint8Array): Record<string, string> {
  const files = Object.entries(unzipSync(archive))
  return Object.fromEntries(files.map(([name, bytes]) => [name, Buffer.from(bytes).toString()]))
}
