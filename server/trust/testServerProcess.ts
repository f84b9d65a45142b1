import { spawn } from 'node:child_process'
import { randomInt } from 'node:crypto'
import { once } from 'node:events'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import type { AiSettings } from '../ai/openProvider'
import { openContext } from '../context'
import { openAccount } from '../people/accounts'
import { changeSettings } from '../people/personSettings'
import { readSettings } from '../settings'
import { bundleScript } from './testBundle'

type ServerProcess = { url: string; kill(signal?: NodeJS.Signals): Promise<unknown> }

/**
 * Starts the server as a separate process, so that a test can kill it and restart it on the same
 * port. The system doesn't assign ports below 32768 by itself, so the port stays free.
 */
export async function startServerProcess(
  dataFolder: string,
  port?: number,
  ai: AiSettings | null = null,
): Promise<ServerProcess> {
  const env = {
    FENDLES_DATA: dataFolder,
    FENDLES_APP: '',
    FENDLES_PORT: String(port ?? randomInt(10_000, 32_768)),
    ...(ai && { FENDLES_AI_URL: ai.url, FENDLES_AI_KEY: ai.key, FENDLES_AI_MODEL: ai.model }),
  }
  const main = await bundleScript(join(import.meta.dirname, '../main.ts'))
  const server = spawn(process.execPath, [main], { env: { ...process.env, ...env } })
  const exited = once(server, 'exit')
  const output = await Promise.race([once(server.stdout, 'data'), text(server.stderr)])
  const [url] = String(output).match(/http\S+/) ?? []
  // Another test's server may be using the port.
  if (port === undefined && /is in use/.test(String(output)))
    return startServerProcess(dataFolder, port, ai)
  if (!url) throw new Error(String(output))
  return {
    url,
    kill: (signal = 'SIGKILL') => {
      server.kill(signal)
      return exited
    },
  }
}

/** Creates a signed-in person in the database, before the server is started. */
export async function signUpInFolder(dataFolder: string) {
  const context = openContext({ ...readSettings({}), dataFolder })
  const person = { email: 'anna@example.test', name: 'Anna', passwordHash: null }
  const { userId } = openAccount(context, person)
  changeSettings(context.db, userId, { thirdPartyAiConsent: 'allowed' })
  const signedIn = await context.sessions.token(context.sessions.start(userId))
  context.db.close()
  const authorization = `Bearer ${signedIn?.token}`
  return { userId, headers: { authorization, 'content-type': 'application/json' } }
}
