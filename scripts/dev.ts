import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { readSettings } from '../server/settings'
import { copySyncWorker } from './buildWeb'

const ROOT = join(import.meta.dirname, '..')
const { port } = readSettings()

copySyncWorker()
const env = {
  ...process.env,
  EXPO_NO_TELEMETRY: '1',
  EXPO_PUBLIC_API_URL: `http://localhost:${port}`,
  EXPO_PUBLIC_DEV_PAGES: '1',
}
const processes = [
  spawn('npx', ['tsx', 'watch', 'server/main.ts'], { cwd: ROOT, env, stdio: 'inherit' }),
  spawn('npx', ['expo', 'start', '--web'], { cwd: join(ROOT, 'app'), env, stdio: 'inherit' }),
]
// Neither is of use without the other.
for (const running of processes) {
  running.once('exit', () => {
    for (const other of processes) other.kill()
  })
}
