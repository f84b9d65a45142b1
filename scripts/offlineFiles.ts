import { createHash } from 'node:crypto'
import { globSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Database engines that the app doesn't use: for encrypted files and for another type of storage. */
const NOT_NEEDED = /mc-wa-sqlite|wa-sqlite-async/
/**
 * What only a few PDFs need, such as character tables for Asian text. `offline-worker.js` stores these files when they are
 * first used. The decoders for scans are small, so they are always stored.
 */
const RARELY_NEEDED = /^@pdf\/(?!pdf\.worker|wasm\/(?:jbig2|openjpeg)\.wasm)/

/** Lists the files of a build for `offline-worker.js`, which stores them in the browser. */
export function listOfflineFiles(folder: string): void {
  const files = globSync('{_expo,assets,@powersync,@pdf,@codes,@map}/**/*.*', { cwd: folder })
    .filter((file) => !NOT_NEEDED.test(file) && !RARELY_NEEDED.test(file))
    .sort()
  const hash = createHash('sha256')
  for (const file of ['index.html', ...files])
    hash.update(file).update(readFileSync(join(folder, file)))
  const build = JSON.stringify(hash.digest('hex'))
  const checksums = files.map((file) => [`/${file}`, checksumOf(join(folder, file))])
  const buildFiles = JSON.stringify(Object.fromEntries(checksums))
  writeFileSync(
    join(folder, 'offline-files.js'),
    `self.build = ${build}\nself.buildFiles = ${buildFiles}\n`,
  )
}

/** In the format that browsers compare themselves. */
function checksumOf(path: string): string {
  return `sha256-${createHash('sha256').update(readFileSync(path)).digest('base64')}`
}
