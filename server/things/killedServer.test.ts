/*
 * Kills a server process twice while it waits for a web page, first during the reading of a new
 * note and then during a price check that was asked for. The test has its own connection to the
 * same database, so it can look at the rows whichever process is running. It shows that the first
 * job is finished after a restart and that the second can simply be requested again.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { newId } from '@fendles/core/ids/recordId'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startTestSite } from '../links/testSite'
import { accountRows } from '../storage/accountRows'
import { openDatabase } from '../storage/database'
import { signUpInFolder, startServerProcess } from '../trust/testServerProcess'

const shopPage = (price: number) => `<title>Can</title><script type="application/ld+json">
  {"@type": "Product", "name": "Can", "offers": {"price": ${price}, "priceCurrency": "EUR"}}</script>`

test('after the server was killed, it saves a product only once and can check its price again', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'fendles-killed-'))
  const site = await startTestSite()
  vi.stubEnv('FENDLES_OWN_SITES', site.origin)
  const { userId, headers } = await signUpInFolder(folder)
  let server = await startServerProcess(folder)
  const db = openDatabase(folder)
  // "server" is read only when this runs, so it stops the latest process. The database and the
  // process must be closed before their folder is removed.
  onTestFinished(async () => {
    db.close()
    await server.kill()
    await site.stop()
    vi.unstubAllEnvs()
    await rm(folder, { recursive: true })
  })
  const post = (path: string, body: object) =>
    fetch(server.url + path, { method: 'POST', headers, body: JSON.stringify(body) })
  const rows = accountRows(db, userId)
  const cans = () => rows.where(things, Sql`TRUE`).map(({ attributes }) => JSON.parse(attributes))

  let pageRequested = site.silence('/can')
  const payload = { content: `${site.origin}/can`, source: 'text' }
  const note = { opId: newId(), entity: 'item', entityId: newId(), op: 'upsert', payload }
  // Sent only once. After the restart, the server has to find the unread note in its own database.
  await post(paths.sync.push, { ops: [{ ...note, clientUpdatedAt: new Date().toISOString() }] })
  await pageRequested
  await server.kill()
  site.pages.set('/can', shopPage(40))
  server = await startServerProcess(folder)
  // Matches only if there is exactly one thing, and deleted ones would count too.
  await expect.poll(cans).toMatchObject([{ price: { amount: 40 } }])
  expect(rows.where(thingLinks, Sql`TRUE`)).toHaveLength(1)

  const lookUp = () => {
    const [can] = rows.where(things, Sql`TRUE`)
    return post(paths.thing.lookUpAgain(can?.id ?? newId()), { part: 'price' })
  }
  pageRequested = site.silence('/can')
  // The expectation is attached before the kill, so that the failed request is handled as soon as
  // it rejects.
  const cutOff = expect(lookUp()).rejects.toThrow()
  await pageRequested
  await server.kill()
  await cutOff
  site.pages.set('/can', shopPage(42))
  server = await startServerProcess(folder)
  // The interrupted check left the old price alone, so the next one can still report the change
  // from 40 to 42.
  expect(cans()).toMatchObject([{ price: { amount: 40 } }])
  expect(await (await lookUp()).json()).toMatchObject({ price: { priceChanged: true } })
  expect(cans()).toMatchObject([{ price: { amount: 42 } }])
})
