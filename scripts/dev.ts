import { spawn } from 'node:child_process'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { readSettings } from '../server/settings'
import { watchEditorPage } from './buildEditorPage'
import { copyWorkers } from './buildWeb'
import { buildWorldMap } from './buildWorldMap'

const ROOT = join(import.meta.dirname, '..')
const { port } = readSettings()

copyWorkers()
buildWorldMap()
watchEditorPage()
const env = {
  FENDLES_LOG: '1',
  FENDLES_SAMPLE: '1',
  FENDLES_APP_URL: 'http://localhost:8081',
  ...process.env,
  EXPO_NO_TELEMETRY: '1',
  EXPO_PUBLIC_API_URL: `http://localhost:${port}`,
  EXPO_PUBLIC_DEV_PAGES: '1',
  EXPO_PUBLIC_DEV_SIGN_IN: '1',
  FENDLES_REFUSE_UNKNOWN_FIELDS: '1',
}
// Start the tools without npx. Stopping npx would leave the actual process running.
const { resolve } = createRequire(import.meta.url)
const run = (tool: string, folder: string, ...args: string[]) =>
  spawn(process.execPath, [resolve(tool), ...args], { cwd: folder, env, stdio: 'inherit' })
const processes = [
  run('tsx/cli', ROOT, 'watch', 'server/main.ts'),
  run('expo/bin/cli', join(ROOT, 'app'), 'start', '--web'),
]
for (const running of processes) {
  running.once('exit', () => {
    for (const other of processes) other.kill()
  })
}
