import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { createDeviceTokenResponseSchema } from '@fendles/core/wire/deviceTokens'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { openTestAccount } from './testAccount'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

async function openDevice() {
  const account = await openTestAccount(server)
  const body = { platform: 'ios', label: 'Fendles app' }
  const answer = await account.ask(paths.me.deviceTokens, { method: 'POST', body })
  const { token, deviceToken } = createDeviceTokenResponseSchema.parse(await answer.json())
  const ask = (path: string, method: string, body?: object) =>
    fetch(server.url + path, {
      method,
      headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
      body: JSON.stringify(body),
    })
  const note = { id: newId(), shareKey: newId() }
  const share = async (revision: number, context = '', { id, shareKey } = note) => {
    const capture = { shareKey, sharedText: 'https://a.test/', context, revision }
    return (await ask(paths.note.shareCapture(id), 'PUT', capture)).status
  }
  const noteTexts = () => account.rows.where(notes, Sql`TRUE`).map(({ content }) => content)
  return { account, tokenId: deviceToken.id, ask, share, noteTexts }
}

test('saves a link shared from another app only once, with the text of the latest revision', async () => {
  const { share, noteTexts } = await openDevice()
  expect([await share(1), await share(1), await share(2, 'For Ana')]).toEqual([200, 200, 200])
  expect(await share(1)).toBe(409)
  expect(noteTexts()).toEqual(['For Ana\n\nhttps://a.test/'])
})

test('a device token only allows saving links from other apps, and stops working when deleted or expired', async () => {
  const { account, tokenId, ask, share, noteTexts } = await openDevice()
  expect((await ask(paths.me.person, 'GET')).status).toBe(401)
  await account.ask(paths.me.deviceToken(tokenId), { method: 'DELETE' })
  expect(await share(1)).toBe(401)

  const expired = await openDevice()
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 91 * 24 * 3600_000 })
  expect(await expired.share(1)).toBe(401)
  vi.useRealTimers()
  expect([...noteTexts(), ...expired.noteTexts()]).toEqual([])
})
