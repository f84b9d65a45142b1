import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'

const FOLDER = join(import.meta.dirname, '../bench')
/** Much longer than any benchmark takes. One that runs longer waits for something that won’t happen. */
const TIMEOUT_MS = 30 * 60_000

// Run each benchmark in its own process, so that caches filled by one don't speed up the next.
for (const file of readdirSync(FOLDER).filter((name) => name.endsWith('.ts'))) {
  const command = ['--import', 'tsx', join(FOLDER, file)]
  const run = spawnSync(process.execPath, command, { stdio: 'inherit', timeout: TIMEOUT_MS })
  if (run.status === 0) continue
  console.error(`bench/${file} ${run.error ? 'did not end' : 'failed'}.`)
  process.exitCode = 1
}
