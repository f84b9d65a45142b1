import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'

/** The server as it runs for people, so that a test can kill it. Port 0 takes any free one. */
export async function startServerProcess(dataFolder: string, port = 0) {
  const env = { FENDLES_DATA: dataFolder, FENDLES_PORT: String(port) }
  const main = join(import.meta.dirname, '../main.ts')
  const server = spawn(process.execPath, ['--import', 'tsx', main], {
    env: { ...process.env, ...env },
  })
  const exited = once(server, 'exit')
  const said = await Promise.race([
    once(server.stdout, 'data'),
    text(server.stderr).then((trouble) => Promise.reject(new Error(trouble))),
  ])
  return {
    url: String(said).match(/http\S+/)?.[0] ?? '',
    kill: () => {
      server.kill('SIGKILL')
      return exited
    },
  }
}
