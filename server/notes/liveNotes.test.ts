import { newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { paths } from '@fendles/core/wire/paths'
import { HocuspocusProvider, HocuspocusProviderWebsocket } from '@hocuspocus/provider'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import * as Y from 'yjs'
import { noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { sessionClient } from '../people/sessionClient'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { openTestWriter } from './testWriter'

let server: TestServer
let anna: TestAccount
let id: string
const closing: (() => void)[] = []

beforeEach(async () => {
  server = await startTestServer()
  anna = await openTestAccount(server)
  id = newId()
  await anna.push(noteOp(id, { content: 'Milk', source: 'text' }))
})
afterEach(async () => {
  for (const close of closing.splice(0)) close()
  await server.stop()
})

/** A device with the note on its screen. */
function open({
  deviceId = newId(),
  account = anna,
  token = async () => ((await account.getHeaders()).authorization ?? '').replace('Bearer ', ''),
}) {
  const url = `${server.url.replace('http', 'ws')}${paths.note.live}?device=${deviceId}`
  const websocketProvider = new HocuspocusProviderWebsocket({ url, delay: 50, minDelay: 50 })
  const document = new Y.Doc()
  const changes = vi.fn()
  document.on('update', changes)
  const refusal = vi.fn()
  const provider = new HocuspocusProvider({
    websocketProvider,
    name: id,
    document,
    token,
    sessionAwareness: true,
    onAuthenticationFailed: ({ reason }) => refusal(reason),
    onClose: ({ event }) => refusal(event.reason),
  })
  provider.attach()
  closing.push(() => {
    provider.destroy()
    websocketProvider.destroy()
  })
  const text = () => document.getText('body').toString()
  return { provider, document, text, changes, refusal }
}

test('devices in one note see each other and every change, wherever it was made', async () => {
  const phone = open({})
  const tablet = open({})
  await expect.poll(() => [phone.text(), tablet.text()]).toEqual(['Milk', 'Milk'])

  phone.provider.awareness?.setLocalState({ name: 'Anna' })
  const people = () => [...(tablet.provider.awareness?.getStates().values() ?? [])]
  await expect.poll(people).toContainEqual({ name: 'Anna' })

  tablet.document.getText('body').insert(4, '!')
  await expect.poll(phone.text).toBe('Milk!')
  await expect.poll(() => anna.rows.find(notes, id)?.content).toBe('Milk!')
  await anna.push(noteOp(id, { content: 'Oat Milk!', contentBase: 'Milk!' }))
  await expect.poll(() => [phone.text(), tablet.text()]).toEqual(['Oat Milk!', 'Oat Milk!'])
})

test('a device doesn’t hear of its own exchange', async () => {
  const writer = openTestWriter(anna.ask, id)
  const own = open({ deviceId: writer.deviceId })
  const other = open({})
  await expect.poll(() => [own.text(), other.text()]).toEqual(['Milk', 'Milk'])
  own.changes.mockClear()
  await writer.exchange()
  writer.write(4, '!')
  await writer.exchange()
  await expect.poll(other.text).toBe('Milk!')
  expect(own.changes).not.toHaveBeenCalled()
})

test('devices find their words again after the server was away', async () => {
  const phone = open({})
  await expect.poll(phone.text).toBe('Milk')
  await server.restart(() => phone.document.getText('body').insert(0, 'Oat '))
  const content = () => accountRows(server.context.db, anna.userId).find(notes, id)?.content
  await expect.poll(content).toBe('Oat Milk')
})

test('a note that has only its row opens with its words', async () => {
  server.context.db.exec('DELETE FROM note_documents')
  const phone = open({})
  await expect.poll(phone.text).toBe('Milk')
})

test('a note opens for nobody else', async () => {
  const ben = await openTestAccount(server)
  const stranger = open({ account: ben })
  await expect.poll(() => stranger.refusal.mock.calls).toContainEqual(['access_recheck'])
  const nobody = open({ token: async () => 'forged' })
  await expect.poll(() => nobody.refusal.mock.calls).toContainEqual(['signed_out'])

  // His own note can have the same id.
  const phone = open({})
  await expect.poll(phone.text).toBe('Milk')
  await ben.push(noteOp(id, { content: 'Mine', source: 'text' }))
  const twin = open({ account: ben })
  await expect.poll(() => twin.refusal.mock.calls).toContainEqual(['access_recheck'])
  expect(twin.text()).toBe('')
})

test('a device that was signed out hears nothing more', async () => {
  const phone = open({})
  await expect.poll(phone.text).toBe('Milk')
  const { sessions } = server.context
  sessions.endAllOf(anna.userId)
  const writer = openTestWriter(sessionClient(server, sessions.start(anna.userId)).ask, id)
  await writer.exchange()
  writer.write(4, '!')
  await writer.exchange()
  await expect.poll(() => phone.refusal.mock.calls).toContainEqual(['signed_out'])
  expect(phone.text()).toBe('Milk')
})
