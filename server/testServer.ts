import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { openAccount } from './people/accounts'
import { readSettings, type Settings } from './settings'
import { type RunningServer, startServer } from './startServer'

export type TestServer = RunningServer & {
  folder: string
  /** Stops it as a power cut would leave it, and starts it again on the same data. */
  restart(): Promise<void>
  /** A signed-in person, made at the first call. */
  person(name: string): Promise<TestPerson>
}

export type TestPerson = {
  userId: string
  /** A request to the API in this person's name. */
  ask(path: string, options?: { method?: string; body?: unknown }): Promise<Response>
}

/** A server of its own for a test, on a free port and with a data folder that `stop` removes. */
export async function startTestServer(changes: Partial<Settings> = {}): Promise<TestServer> {
  const folder = mkdtempSync(join(tmpdir(), 'fendles-server-'))
  const settings = { ...readSettings({}), port: 0, dataFolder: folder, log: false, ...changes }
  let running = await startServer(settings)

  return {
    folder,
    get url() {
      return running.url
    },
    get context() {
      return running.context
    },
    async restart() {
      const port = Number(new URL(running.url).port)
      await running.stop()
      running = await startServer({ ...settings, port })
    },
    async stop() {
      await running.stop()
      rmSync(folder, { recursive: true, force: true })
    },
    async person(name) {
      const email = `${name}@example.test`
      const { people, sessions } = running.context
      const { userId } =
        people.byEmail(email) ?? openAccount(running.context, { email, name, passwordHash: null })
      const session = sessions.start(userId)
      return {
        userId,
        async ask(path, { method = 'GET', body } = {}) {
          const signedIn = await running.context.sessions.token(session)
          return fetch(running.url + path, {
            method,
            headers: {
              authorization: `Bearer ${signedIn?.token}`,
              'content-type': 'application/json',
            },
            body: body === undefined ? undefined : JSON.stringify(body),
          })
        },
      }
    },
  }
}
