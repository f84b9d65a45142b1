import { createLiveNotes, NoteConnection } from '@fendles/client/note-text/liveNotes'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { HocuspocusProviderWebsocket } from '@hocuspocus/provider'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { noteOp, openTestAccount, type TestAccount } from '../operations/testAccount'
import { sessionClient } from '../people/sessionClient'
import { startTestServer, type TestServer } from '../testServer'
import { openTestWriter } from './testWriter'

let server: TestServer
let anna: TestAccount
let id: NoteId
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

function open({
  deviceId = newId() as string,
  account = anna,
  token = async () => ((await account.getHeaders()).authorization ?? '').replace('Bearer ', ''),
}) {
  const url = `${server.url.replace('http', 'ws')}${paths.note.live}?device=${deviceId}`
  const websocketProvider = new HocuspocusProviderWebsocket({ url, delay: 50, minDelay: 50 })
  const refusal = vi.fn()
  const news = vi.fn()
  const connection = new NoteConnection({
    websocketProvider,
    name: id,
    token,
    sessionAwareness: true,
    onAuthenticationFailed: ({ reason }) => refusal(reason),
    onClose: ({ event }) => refusal(event.reason),
  })
  connection.onNews = news
  connection.attach()
  closing.push(() => {
    connection.destroy()
    websocketProvider.destroy()
  })
  return {
    news,
    refusal,
    moveCursor: (place: number) => connection.awareness?.setLocalState({ place }),
    /** Where people are writing, as far as this device knows. */
    places: () => [...(connection.awareness?.getStates().values() ?? [])].map(({ place }) => place),
  }
}

async function openTwo(deviceId?: string) {
  const [phone, tablet] = [open({ deviceId }), open({})]
  phone.moveCursor(1)
  tablet.moveCursor(2)
  await expect
    .poll(() => [phone.places().sort(), tablet.places().sort()])
    .toEqual([
      [1, 2],
      [1, 2],
    ])
  return { phone, tablet }
}

test('tells devices with the same note open where the others are writing, and when its text changes', async () => {
  const { phone, tablet } = await openTwo()
  for (let place = 10; place <= 500; place++) phone.moveCursor(place)
  await expect.poll(tablet.places).toContain(500)

  await anna.push(noteOp(id, { content: 'Oat Milk!', contentBase: 'Milk' }))
  await expect.poll(() => [phone, tablet].map(({ news }) => news.mock.calls.length)).toEqual([1, 1])
})

test('doesn’t notify a device of its own changes', async () => {
  const writer = openTestWriter(anna.ask, id)
  const { phone, tablet } = await openTwo(writer.deviceId)
  await writer.exchange()
  writer.write(4, '!')
  await writer.exchange()
  await expect.poll(() => tablet.news.mock.calls).toHaveLength(1)
  expect(phone.news).not.toHaveBeenCalled()
})

test('reconnects devices after the server was down', async () => {
  const { phone, tablet } = await openTwo()
  await server.restart(() => phone.moveCursor(3))
  await expect.poll(tablet.places).toContain(3)
})

test('shows who else is in a new note, even if it was opened before the server received it', async () => {
  id = newId()
  const refused = vi.spyOn(NoteConnection.prototype, 'permissionDeniedHandler')
  const live = createLiveNotes({ baseUrl: server.url, getHeaders: anna.getHeaders }, newId())
  closing.push(live.stop)
  const { awareness } = live.join(id, () => {})
  await expect.poll(() => refused.mock.calls).toEqual([['access_recheck']])
  await anna.push(noteOp(id, { content: 'Eggs', source: 'text' }))
  open({}).moveCursor(2)
  const places = () => [...awareness.getStates().values()].map(({ place }) => place)
  await expect.poll(places).toContain(2)
})

test('lets only people with access into a note', async () => {
  const ben = await openTestAccount(server)
  const stranger = open({ account: ben })
  await expect.poll(() => stranger.refusal.mock.calls).toContainEqual(['access_recheck'])
  const nobody = open({ token: async () => 'forged' })
  await expect.poll(() => nobody.refusal.mock.calls).toContainEqual(['signed_out'])

  // Ben can't get in by creating a note with the same id.
  const { phone } = await openTwo()
  expect(await ben.outcomes(noteOp(id, { content: 'Mine', source: 'text' }))).toEqual([
    'not_allowed',
  ])
  const twin = open({ account: ben })
  twin.moveCursor(4)
  await expect.poll(() => twin.refusal.mock.calls).toContainEqual(['access_recheck'])
  expect([twin.places(), phone.news.mock.calls]).toEqual([[4], []])
})

test('disconnects a signed-out device instead of notifying it of changes', async () => {
  const { phone } = await openTwo()
  const { sessions } = server.context
  sessions.endAllOf(anna.userId)
  const writer = openTestWriter(sessionClient(server, sessions.start(anna.userId)).ask, id)
  await writer.exchange()
  writer.write(4, '!')
  await writer.exchange()
  await expect.poll(() => phone.refusal.mock.calls).toContainEqual(['signed_out'])
  expect(phone.news).not.toHaveBeenCalled()
})

test.each([
  ['the text of a note', [0, 2, 2, 0, 0]],
  ['an incomplete sign-in', [2, 0, 40, 65]],
  ['an unknown message', [99]],
])('closes a socket that sends %s, without logging an error', async (_what, message) => {
  const log = vi.spyOn(console, 'error')
  const socket = new WebSocket(server.url.replace('http', 'ws') + paths.note.live)
  await new Promise((resolve) => socket.addEventListener('open', resolve))
  const ended = new Promise((resolve) => socket.addEventListener('close', resolve))
  socket.send(Uint8Array.of(1, 'n'.charCodeAt(0), ...message))
  await ended
  expect(log).not.toHaveBeenCalled()
})
