import {
  makeCheckboxes,
  undoMakeCheckboxes,
} from '@fendles/client/writes/checklists/makeCheckboxes'
import { makeSelectionTask } from '@fendles/client/writes/checklists/selectionTasks'
import { checklistForNewNote } from '@fendles/client/writes/checklists/typedLines'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { addSubtask } from '@fendles/client/writes/tasks/subtasks'
import {
  completeTask,
  reopenTask,
  undoTaskStateChanges,
} from '@fendles/client/writes/tasks/taskActions'
import { setTaskRepeat } from '@fendles/client/writes/tasks/taskDays'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { stubDeviceZone } from '@fendles/core/dates/testZone'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { idFrom, newId, type ThingId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { changeSettings } from './people/personSettings'
import { accountRows } from './storage/accountRows'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer, type TestPerson, type TestServer } from './testServer'
import { waitForFollowUp, waitForSync } from './testSync'

const TEXT = 'Balcony\n- [ ] Water\n- [ ] Sweep'
const TIMES = { created_at: '2026', updated_at: '2026' }

let server: TestServer
let anna: TestPerson
let phone: TestDevice
let tablet: TestDevice
let [note, balcony, water, sweep] = [newId(), newId(), newId(), newId()]

/** Creates the task "Balcony", repeated on the last day of each month, with two subtasks in a note. */
beforeEach(async () => {
  server = await startTestServer()
  anna = await server.person('anna')
  ;[note, balcony, water, sweep] = [newId(), newId(), newId(), newId()]
  const more = { user_id: anna.userId, source: 'text', client_updated_at: '2026' }
  rows().insert(notes, { id: note, content: TEXT, ...more, ...TIMES })
  addTask(balcony, 'Balcony', { due_on: '2031-01-31', recurrence: 'FREQ=MONTHLY' })
  addTask(water, 'Water', { parent_entity_id: balcony, sort_key: 'a' })
  addTask(sweep, 'Sweep', { parent_entity_id: balcony, sort_key: 'b' })
  phone = await openTestDevice(server, anna, 'ticks-phone')
  tablet = await openTestDevice(server, anna, 'ticks-tablet')
  await syncBoth()
})
afterEach(async () => {
  vi.restoreAllMocks()
  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

const rows = () => accountRows(server.context.db, anna.userId)

function addTask(id: ThingId, name: string, row: Partial<NewRow<typeof things>>) {
  const anchor = anchorize(TEXT, TEXT.indexOf(name), TEXT.indexOf(name) + name.length)
  rows().insert(things, {
    id,
    name,
    kind: 'task',
    state: 'open',
    origin: 'person',
    normalized_name: id,
    ...TIMES,
    ...row,
  })
  rows().insert(thingLinks, {
    id: pairId(note, id),
    item_id: note,
    entity_id: id,
    anchor_start: anchor.anchorStart,
    anchor_end: anchor.anchorEnd,
    anchor_hash: anchor.anchorHash,
    anchor_text: anchor.anchorText,
    ...TIMES,
  })
}

async function syncBoth(): Promise<void> {
  await disconnectBoth()
  for (const device of [phone, tablet]) device.connect()
  await waitForSync(server, phone, tablet)
}

async function disconnectBoth(): Promise<void> {
  await Promise.all([phone.disconnect(), tablet.disconnect()])
}

const tasksOn = async ({ db }: TestDevice) => {
  const tasks = await db.getAll<{ task: string }>(
    Sql`SELECT trim(coalesce(due_on, '') || ' ' || name || ' ' || state) AS task FROM entities
    WHERE deleted_at IS NULL ORDER BY due_on IS NULL, due_on, name, state`,
  )
  return tasks.map(({ task }) => task)
}
const textOn = async ({ db }: TestDevice) =>
  (await db.get<{ content: string }>(Sql`SELECT content FROM items`))?.content

const OPEN = ['2031-01-31 Balcony open', 'Sweep open', 'Water open']
const REPEATED = [
  '2031-01-31 Balcony done',
  '2031-02-28 Balcony open',
  'Sweep done',
  'Sweep open',
  'Water done',
  'Water open',
]

test('if two offline devices finish a repeating task, it repeats only once, on the right day', async () => {
  await disconnectBoth()
  await phone.write(completeTask, balcony)
  await tablet.write(completeTask, water)
  await tablet.write(completeTask, sweep)
  expect(await tasksOn(phone)).toEqual(REPEATED)
  expect(await tasksOn(tablet)).toEqual(REPEATED)
  await syncBoth()
  expect(await tasksOn(phone)).toEqual(REPEATED)
  expect(await textOn(phone)).toBe(TEXT.replaceAll('[ ]', '[x]'))
  // Words such as "Thursday" are relative to `client_updated_at`, so ticking mustn't change it.
  expect(rows().find(notes, note)?.client_updated_at).toBe('2026')

  const sql = Sql`SELECT id FROM entities WHERE due_on = '2031-02-28'`
  const february = (await phone.db.get<{ id: ThingId }>(sql))?.id ?? idFrom<ThingId>('')
  await phone.write(completeTask, february)
  await syncBoth()
  expect(await tasksOn(tablet)).toContain('2031-03-31 Balcony open')
})

test.each([
  ['repeat', 'tick', () => [phone, tablet]],
  ['tick', 'repeat', () => [tablet, phone]],
])(
  'a task that one device repeats and another ticks has a next one, even if the %s arrives before the %s',
  async (_first, _second, order) => {
    rows().update(things, balcony, { recurrence: null })
    await syncBoth()
    await disconnectBoth()
    await phone.write(setTaskRepeat, { taskId: balcony, rule: 'FREQ=MONTHLY', zone: 'UTC' })
    await tablet.write(completeTask, balcony)
    for (const device of order()) {
      device.connect()
      await waitForSync(server, device)
    }
    await syncBoth()
    expect(await tasksOn(phone)).toEqual(REPEATED)
  },
)

test('what was added offline to the next task stays, even if another device reopens the previous one first', async () => {
  await phone.write(completeTask, balcony)
  await syncBoth()
  await disconnectBoth()
  const sql = Sql`SELECT id FROM entities WHERE due_on = '2031-02-28'`
  const february = (await phone.db.get<{ id: ThingId }>(sql))?.id ?? idFrom<ThingId>('')
  await phone.write(addSubtask, { taskId: february, name: 'Paint' })
  await tablet.write(reopenTask, balcony)
  tablet.connect()
  await waitForSync(server, tablet)
  expect(await tasksOn(tablet)).not.toContain('2031-02-28 Balcony open')
  await syncBoth()
  const shown = await tasksOn(tablet)
  expect(shown).toEqual(expect.arrayContaining(['2031-02-28 Balcony open', 'Paint open']))
  await tablet.write(completeTask, balcony)
  await syncBoth()
  expect((await tasksOn(phone)).filter((task) => task.endsWith('Balcony open'))).toHaveLength(1)
})

test('a daily task repeats on the next day in the time zone where it was ticked', async () => {
  const [deviceZone, savedZone] = ['Pacific/Pago_Pago', 'Pacific/Kiritimati']
  stubDeviceZone(deviceZone)
  changeSettings(server.context.db, anna.userId, { timezone: savedZone })
  const today = dayKeyInZone(Date.now(), deviceZone)
  rows().update(things, balcony, { due_on: today, recurrence: 'FREQ=DAILY' })
  await expect.poll(() => tasksOn(phone)).toContain(`${today} Balcony open`)
  await phone.write(completeTask, balcony)
  await syncBoth()
  expect(await tasksOn(tablet)).toContain(`${shiftDay(today, 1)} Balcony open`)
})

test('a task is done after two offline devices have each finished one of its two subtasks', async () => {
  await disconnectBoth()
  await phone.write(completeTask, water)
  await tablet.write(completeTask, sweep)
  expect(await tasksOn(phone)).not.toEqual(REPEATED)
  await syncBoth()
  expect(await tasksOn(phone)).toEqual(REPEATED)
})

test('undoing a repeating task’s tick removes the next task, and ticking again creates it again', async () => {
  const ticked = await phone.write(completeTask, balcony)
  await syncBoth()
  expect(await tasksOn(tablet)).toEqual(REPEATED)
  await phone.write(undoTaskStateChanges, ticked)
  await syncBoth()
  expect(await tasksOn(tablet)).toEqual(OPEN)
  expect(await textOn(tablet)).toBe(TEXT)

  await tablet.write(completeTask, balcony)
  await syncBoth()
  expect(await tasksOn(phone)).toEqual(REPEATED)
})

test('if the server refuses a tick, the task reopens, and the next task that the tick created is removed', async () => {
  await disconnectBoth()
  tablet.connect()
  await tablet.write(completeTask, balcony)
  await tablet.write(reopenTask, balcony)
  await expect.poll(tablet.unsent).toEqual([])
  await phone.write(completeTask, balcony)
  expect(await tasksOn(phone)).toEqual(REPEATED)
  await syncBoth()
  const refused = await phone.db.getAll(Sql`SELECT entity, message FROM refused_writes`)
  expect(refused).toEqual([
    { entity: 'task_action', message: expect.stringContaining('changed on another device') },
  ])
  // The subtasks stay done, because the tablet only reopened "Balcony".
  expect(await tasksOn(phone)).toEqual(['2031-01-31 Balcony open', 'Sweep done', 'Water done'])
  expect(await textOn(phone)).toBe(TEXT.replaceAll('[ ]', '[x]'))
})

test('a refused tick also disappears from the text, even in an open note', async () => {
  const shown = () => phone.openNoteText(note).doc?.getText('body').toString()
  await expect.poll(shown).toBe(TEXT)
  await disconnectBoth()
  tablet.connect()
  await tablet.write(completeTask, water)
  await tablet.write(reopenTask, water)
  await expect.poll(tablet.unsent).toEqual([])
  await phone.write(completeTask, water)
  expect(await textOn(phone)).toBe(TEXT.replace('[ ] Water', '[x] Water'))

  await syncBoth()
  expect(await phone.db.getAll(Sql`SELECT entity FROM refused_writes`)).toHaveLength(1)
  await expect.poll(shown).toBe(TEXT)
  // If the checkbox were still ticked, the server would finish the task again when it updates the
  // tasks from the text.
  await waitForFollowUp(server, phone, tablet)
  expect(await tasksOn(phone)).toEqual(OPEN)
  expect([await textOn(phone), await textOn(tablet)]).toEqual([TEXT, TEXT])
})

test('a tick stays in the text while words are written around it', async () => {
  const noteText = phone.openNoteText(note)
  await expect.poll(() => noteText.doc?.getText('body').toString()).toBe(TEXT)
  noteText.doc?.getText('body').insert(0, 'Our ')
  await noteText.flushLocal()
  await phone.disconnect()
  await phone.write(completeTask, water)
  const ticked = `Our ${TEXT.replace('[ ] Water', '[x] Water')}`
  await phone.write(changeNoteText, { noteId: note, content: `${ticked}\n- [ ] Rest` })
  expect(await textOn(phone)).toBe(`${ticked}\n- [ ] Rest`)
  await syncBoth()
  await expect.poll(() => textOn(tablet)).toBe(`${ticked}\n- [ ] Rest`)
  expect(await textOn(phone)).toBe(`${ticked}\n- [ ] Rest`)

  const swept = await phone.write(completeTask, sweep)
  await syncBoth()
  await phone.write(undoTaskStateChanges, swept)
  await syncBoth()
  expect(await textOn(tablet)).toBe(`${ticked}\n- [ ] Rest`)

  await phone.disconnect()
  await phone.write(changeNoteText, { noteId: note, content: ticked })
  expect(await textOn(phone)).toBe(ticked)
})

test('if two offline devices tick the same ☐, the text gets only one ☑, even in an open note', async () => {
  const text = 'Shop\n☐ Milk\n☐ Tea'
  const { id } = await phone.write(makeNote, { content: text })
  await phone.write(checklistForNewNote, id)
  await syncBoth()
  const shownOn = (device: TestDevice) => {
    const noteText = device.openNoteText(id)
    return () => noteText.doc?.getText('body').toString()
  }
  for (const device of [phone, tablet]) await expect.poll(shownOn(device)).toBe(text)
  const writtenAt = () => rows().find(notes, id)?.client_updated_at
  const before = writtenAt()
  await disconnectBoth()
  const milk = await phone.db.get<{ id: ThingId }>(Sql`SELECT id FROM entities WHERE name = 'Milk'`)
  for (const device of [phone, tablet]) await device.write(completeTask, milk?.id ?? idFrom(''))
  await syncBoth()
  const ticked = text.replace('☐ Milk', '☑ Milk')
  for (const device of [phone, tablet]) await expect.poll(shownOn(device)).toBe(ticked)
  await waitForFollowUp(server, phone, tablet)
  const ofShop = (await tasksOn(tablet)).filter((task) => /Shop|Milk|Tea/.test(task))
  expect(ofShop).toEqual(['Milk done', 'Shop open', 'Tea open'])
  expect(writtenAt()).toBe(before)
})

test('undoing “Make these checkboxes” restores a task whose line was deleted in the meantime, but not the list', async () => {
  const text = '# Saturday\nCall Ana\nSweep up'
  const { id } = await phone.write(makeNote, { content: text })
  const makeTask = (words: string) => {
    const from = text.indexOf(words)
    const selection = { noteId: id, body: text, from, to: from + words.length }
    return phone.write(makeSelectionTask, selection)
  }
  const taskIds = [await makeTask('Call Ana'), await makeTask('Sweep up')]
  const made = await phone.write(makeCheckboxes, { noteId: id, taskIds })
  await syncBoth()
  await phone.write(changeNoteText, { noteId: id, content: '# Saturday\n- [ ] Sweep up' })
  await syncBoth()
  await waitForFollowUp(server, phone, tablet)
  expect(await tasksOn(tablet)).not.toContain('Call Ana open')
  await phone.write(undoMakeCheckboxes, made)
  await syncBoth()
  await waitForFollowUp(server, phone, tablet)
  for (const device of [phone, tablet]) {
    const ofSaturday = (await tasksOn(device)).filter((task) => /Sat|Ana|up/.test(task))
    expect(ofSaturday).toEqual(['Call Ana open', 'Sweep up open'])
  }
})
