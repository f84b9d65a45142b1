import { createHash } from 'node:crypto'
import { globSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Database engines that the app doesn't use: for encrypted files and for another type of storage. */
const NOT_NEEDED = /mc-wa-sqlite|wa-sqlite-async/

/** Lists the files of a build for `offline-worker.js`, which stores them in the browser. */
export function listOfflineFiles(folder: string): void {
  const files = globSync('{_expo,assets,@powersync,@pdf,@codes,@map}/**/*.*', { cwd: folder })
    .filter((file) => !NOT_NEEDED.test(file))
    .sort()
  const hash = createHash('sha256')
  for (const file of ['index.html', ...files])
    hash.update(file).update(readFileSync(join(folder, file)))
  const build = JSON.stringify(hash.digest('hex'))
  const addresses = JSON.stringify(files.map((file) => `/${file}`))
  writeFileSync(
    join(folder, 'offline-files.js'),
    `self.build = ${build}\nself.buildFiles = ${addresses}\n`,
  )
}
