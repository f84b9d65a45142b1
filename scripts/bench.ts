import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { join } from 'node:path'

const FOLDER = join(import.meta.dirname, '../bench')

// Run each benchmark in its own process, so that caches filled by one don't speed up the next.
for (const file of readdirSync(FOLDER).filter((name) => name.endsWith('.ts'))) {
  const run = spawnSync('npx', ['tsx', join(FOLDER, file)], { stdio: 'inherit' })
  if (run.status !== 0) process.exitCode = 1
}
