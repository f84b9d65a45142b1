import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNoteOfShare } from '@fendles/client/writes/shared-in/makeNoteOfShare'
import { completeTask } from '@fendles/client/writes/tasks/taskActions'
import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { createDeviceTokenResponseSchema } from '@fendles/core/wire/deviceTokens'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestServer } from './testServer'
import { waitForSync } from './testSync'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())

const LINK = 'https://a.test/soup'

/** Opens an offline phone, an online tablet, and a share sheet that can reach the server. */
async function openDevices() {
  const name = newId()
  const person = await server.person(name)
  const phone = await openTestDevice(server, person, `${name}-phone`)
  const tablet = await openTestDevice(server, person, `${name}-tablet`)
  tablet.connect()
  const made = await person.ask(paths.me.deviceTokens, {
    method: 'POST',
    body: { platform: 'ios' },
  })
  const { token } = createDeviceTokenResponseSchema.parse(await made.json())

  const saved = { id: newId(), madeAt: new Date().toISOString(), isUndone: false }
  const shareKey = newId()
  const capture = (revision: number, context = '') => ({
    shareKey,
    sharedText: `${LINK}?utm_source=news`,
    context,
    revision,
  })
  return {
    phone,
    tablet,
    noteId: saved.id,
    /** Sends the shared link as the share sheet does. */
    async send(revision: number, context?: string) {
      const answer = await fetch(server.url + paths.note.shareCapture(saved.id), {
        method: 'PUT',
        headers: { authorization: `Bearer ${token}`, 'content-type': 'application/json' },
        body: JSON.stringify(capture(revision, context)),
      })
      expect(answer.status).toBe(200)
    },
    importShare: (revision: number, { context = '', isUndone = false } = {}) =>
      phone.write(makeNoteOfShare, { ...saved, isUndone, share: capture(revision, context) }),
    async settled(expected: string[]) {
      await waitForSync(server, phone, tablet)
      for (const device of [phone, tablet]) {
        expect(await noteContents(device)).toEqual(expected)
        expect(await device.db.getAll(Sql`SELECT message FROM refused_writes`)).toEqual([])
      }
      await Promise.all([phone.close(), tablet.close()])
    },
  }
}

async function noteContents({ db }: TestDevice): Promise<string[]> {
  const sql = Sql`SELECT content FROM items WHERE deleted_at IS NULL`
  return (await db.getAll<{ content: string }>(sql)).map(({ content }) => content)
}

async function add({ openNoteText }: TestDevice, noteId: NoteId, text: string) {
  const note = openNoteText(noteId)
  await expect.poll(() => note.doc).not.toBeNull()
  const body = note.doc?.getText('body')
  body?.insert(body.length, text)
  await note.flushLocal()
  note.close()
}

test('a link saved in the share sheet becomes one note, whether the share sheet or the app sends it first', async () => {
  const early = await openDevices()
  await early.send(1)
  await early.importShare(1)
  expect(await noteContents(early.phone)).toEqual([LINK])
  early.phone.connect()
  await early.settled([LINK])

  const late = await openDevices()
  await late.importShare(1)
  late.phone.connect()
  await expect.poll(() => noteContents(late.tablet)).toEqual([LINK])
  await late.send(1)
  await late.settled([LINK])
})

test('importing a link from the share sheet keeps text that another device has added to its note', async () => {
  const { phone, tablet, noteId, send, importShare, settled } = await openDevices()
  await send(1)
  await expect.poll(() => noteContents(tablet)).toEqual([LINK])
  await add(tablet, noteId, ' on Friday')
  await expect.poll(() => noteContents(tablet)).toEqual([`${LINK} on Friday`])
  await importShare(1)
  phone.connect()
  await expect.poll(() => noteContents(phone)).toEqual([`${LINK} on Friday`])
  await importShare(2, { context: 'For Ana' })
  await settled([`For Ana\n\n${LINK} on Friday`])
})

test('ticking a task that was typed in the share sheet ticks it on all devices', async () => {
  const { phone, tablet, importShare, settled } = await openDevices()
  await importShare(1, { context: '- [ ] Bread\n- [ ] Tea' })
  phone.connect()
  const open = Sql`SELECT id, name FROM entities WHERE parent_entity_id IS NOT NULL
    AND deleted_at IS NULL AND state = 'open' ORDER BY name`
  const lines = () => tablet.db.getAll<{ id: ThingId; name: string }>(open)
  await expect.poll(async () => (await lines()).map(({ name }) => name)).toEqual(['Bread', 'Tea'])
  const [bread] = await lines()
  if (bread) await tablet.write(completeTask, bread.id)
  await expect.poll(lines).toHaveLength(1)
  await settled([`- [x] Bread\n- [ ] Tea\n\n${LINK}`])
})

test.each([
  ['undoing in the share sheet deletes a note that the app has already imported', true],
  ['a note that was deleted in the app doesn’t return when its link is imported again', false],
])('%s', async (_case, isUndone) => {
  const { phone, tablet, noteId, importShare, settled } = await openDevices()
  await importShare(1)
  phone.connect()
  await expect.poll(() => noteContents(tablet)).toEqual([LINK])
  if (!isUndone) await phone.write(deleteNotes, [noteId])
  await importShare(2, { isUndone })
  await settled([])
})

test('importing a link from the share sheet doesn’t bring back a note that another device has deleted', async () => {
  const { phone, tablet, noteId, send, importShare, settled } = await openDevices()
  await send(1)
  await expect.poll(() => noteContents(tablet)).toEqual([LINK])
  await tablet.write(deleteNotes, [noteId])
  await expect.poll(tablet.unsent).toEqual([])
  await importShare(1)
  expect(await noteContents(phone)).toEqual([LINK])
  phone.connect()
  await settled([])
})
