import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { Table } from '@fendles/core/schema/defineTable'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { paths } from '@fendles/core/wire/paths'
import { openAccount } from './people/accounts'
import { type SessionClient, sessionClient } from './people/sessionClient'
import { readSettings, type Settings } from './settings'
import { type RunningServer, startServer } from './startServer'

export type TestServer = RunningServer & {
  folder: string
  restart(whileStopped?: () => void): Promise<void>
  /** The account is created at the first call. */
  person(name: string): Promise<TestPerson>
  /** Counts rows of all accounts in SQL, because reading thousands of them would block the server. */
  count(table: Table, condition?: Sql, ...params: string[]): number
}

export type TestPerson = SessionClient & {
  userId: AccountId
  /** Allows AI to read the person's notes, or forbids it if `consent` is "declined". */
  allowAi(consent?: string): Promise<void>
}

export async function startTestServer(changes: Partial<Settings> = {}): Promise<TestServer> {
  const folder = mkdtempSync(join(tmpdir(), 'fendles-server-'))
  const settings = {
    // Without the built app, because tests must not depend on whether somebody has built it.
    ...readSettings({ FENDLES_APP: '' }),
    port: 0,
    dataFolder: folder,
    refuseUnknownFields: true,
    log: false,
    ...changes,
  }
  let running = await startServer(settings)

  const server: TestServer = {
    folder,
    get url() {
      return running.url
    },
    get context() {
      return running.context
    },
    async restart(whileStopped) {
      const port = Number(new URL(running.url).port)
      await running.stop()
      whileStopped?.()
      running = await startServer({ ...settings, port })
    },
    async stop() {
      await running.stop()
      rmSync(folder, { recursive: true, force: true })
    },
    count(table, condition = Sql`TRUE`, ...params) {
      const sql = Sql`SELECT count(*) AS count FROM ${quoteIdent(table.name)} WHERE ${condition}`
      return Number(running.context.db.prepare(sql).get(...params)?.count)
    },
    async person(name) {
      const email = `${name}@example.test`
      const { people, sessions } = running.context
      const { userId } =
        people.byEmail(email) ?? openAccount(running.context, { email, name, passwordHash: null })
      const session = sessions.start(userId)
      const client = sessionClient(server, session)
      return {
        userId,
        ...client,
        async allowAi(thirdPartyAiConsent = 'allowed') {
          await client.ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent } })
        },
      }
    },
  }
  return server
}
