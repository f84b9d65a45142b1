import { convertToNote } from '@fendles/client/writes/checklists/convertToNote'
import { checklistForNewNote } from '@fendles/client/writes/checklists/typedLines'
import { addTask } from '@fendles/client/writes/checklists/typedTask'
import { changeNoteText } from '@fendles/client/writes/note-document/changeNoteText'
import { editNoteDocument } from '@fendles/client/writes/note-document/editNoteDocument'
import { readStoredUpdates } from '@fendles/client/writes/note-document/storedDocument'
import { deleteNotes } from '@fendles/client/writes/notes/deleteNotes'
import { makeNote } from '@fendles/client/writes/notes/makeNote'
import { deleteTask, restoreTask } from '@fendles/client/writes/tasks/deleteTask'
import { addSubtask } from '@fendles/client/writes/tasks/subtasks'
import { completeTask, reopenTask } from '@fendles/client/writes/tasks/taskActions'
import { setTaskDays } from '@fendles/client/writes/tasks/taskDays'
import { renameTask } from '@fendles/client/writes/tasks/taskFields'
import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type BoxLine, boxLinesOf } from '@fendles/core/tasks/checklists/boxLine'
import { afterEach, beforeEach, expect, test } from 'vitest'
import * as Y from 'yjs'
import { accountRows } from '../storage/accountRows'
import { openTestDevice, type TestDevice } from '../testDevice'
import { startTestServer, type TestServer } from '../testServer'
import { waitForFollowUp, waitForSync } from '../testSync'
import { exchangeText } from './exchangeText'
import { base64, openTestWriter } from './testWriter'
import { updateChecklistTasks } from './updateChecklistTasks'

// A hundred rounds take a few minutes.
const ROUNDS = Number(process.env.FENDLES_CHECKLIST_ROUNDS ?? 3)
const SEED = Number(process.env.FENDLES_CHECKLIST_SEED ?? 7)
const NOTES = 10

let server: TestServer
let phone: TestDevice
let tablet: TestDevice

beforeEach(async () => {
  server = await startTestServer()
  const anna = await server.person('anna')
  phone = await openTestDevice(server, anna, 'list-phone')
  tablet = await openTestDevice(server, anna, 'list-tablet')
})
afterEach(async () => {
  await phone.close()
  await tablet.close()
  await server.stop()
})

type Task = { id: ThingId; name: string; state: string; day: string | null }

const tasksOn = ({ db }: TestDevice, noteId: string) =>
  db.getAll<Task>(
    Sql`SELECT e.id, e.name, e.state, e.due_on AS day FROM entities e
    JOIN item_entities l ON l.entity_id = e.id AND l.item_id = ? AND l.deleted_at IS NULL
    WHERE e.deleted_at IS NULL AND e.parent_entity_id IS NOT NULL ORDER BY e.name, e.id`,
    [noteId],
  )

const textOn = async ({ db }: TestDevice, noteId: string) =>
  (await db.get<{ content: string }>(Sql`SELECT content FROM items WHERE id = ?`, [noteId]))
    ?.content ?? ''

test('shows the same checklist on all devices while it is typed in an open note', async () => {
  phone.connect()
  tablet.connect()
  const { id } = await phone.write(makeNote, { content: 'Shop' })
  const note = phone.openNoteText(id)
  await expect.poll(() => note.doc).not.toBeNull()
  const body = note.doc?.getText('body')
  body?.insert(4, '\n- [ ] milk')
  await note.flushLocal()
  body?.insert(15, '\n- [ ] eggs')
  const shown = async () => (await tasksOn(tablet, id)).map(({ name, state }) => `${name} ${state}`)
  await expect.poll(shown).toEqual(['eggs open', 'milk open'])

  const [eggs] = await tasksOn(tablet, id)
  await tablet.write(completeTask, eggs?.id ?? idFrom(''))
  await expect.poll(() => body?.toString()).toBe('Shop\n- [ ] milk\n- [x] eggs')
  body?.delete(8, 1)
  body?.insert(8, 'x')
  await expect.poll(shown).toEqual(['eggs done', 'milk done'])
  const lists = Sql`SELECT name, state FROM entities WHERE parent_entity_id IS NULL`
  await expect.poll(() => tablet.db.getAll(lists)).toEqual([{ name: 'Shop', state: 'done' }])
  note.close()
})

const tasksOnServer = () =>
  accountRows(server.context.db, phone.userId)
    .where(things, Sql`"parent_entity_id" IS NOT NULL AND "deleted_at" IS NULL`)
    .map(({ name, due_on }) => `${name} ${due_on}`)
    .sort()

/** Creates a checklist, sends it to the server and leaves the phone offline. */
async function makeSentList(): Promise<NoteId> {
  const id = await phone.write(async (ctx) => {
    const note = await makeNote(ctx, { content: '- [ ] milk\n- [ ] eggs\n' })
    await checklistForNewNote(ctx, note.id)
    return note.id
  })
  const milk =
    (await tasksOn(phone, id)).find(({ name }) => name === 'milk')?.id ?? idFrom<ThingId>('')
  await phone.write(setTaskDays, [{ taskId: milk, day: { dueOn: '2026-05-01' } }], 'UTC')
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  await phone.disconnect()
  return id
}

const typeOnPhone = (id: NoteId, edit: (body: Y.Text) => void) =>
  phone.write(editNoteDocument, id, (document: Y.Doc) => edit(document.getText('body')))

/** Makes the server update the tasks before the phone sends its own changes to them. */
async function sendOnlyText(noteId: NoteId): Promise<void> {
  const typed = (await readStoredUpdates(phone.db, noteId)).map(({ bytes }) => bytes)
  const request = {
    knownTaskActions: [],
    update: base64(Y.mergeUpdates(typed)),
    stateVector: base64(Y.encodeStateVector(new Y.Doc())),
  }
  const { userId } = phone
  exchangeText(server.context.db, { userId, noteId }, request)
  updateChecklistTasks(accountRows(server.context.db, userId), noteId, { now: isoNow() })
}

test('keeps the task of a moved line if the server gets the text before the phone’s changes to tasks', async () => {
  const id = await makeSentList()
  await typeOnPhone(id, (body) => body.insert(10, ' and tea'))
  await typeOnPhone(id, (body) => {
    body.delete(0, 19)
    body.insert(11, '- [ ] milk and tea\n')
  })
  await sendOnlyText(id)
  phone.connect()
  await expect.poll(tasksOnServer).toEqual(['eggs null', 'milk and tea 2026-05-01'])
})

test.each([
  ['on the same phone', (id: NoteId) => typeOnPhone(id, (body) => body.insert(0, '- [ ] milk\n'))],
  [
    'on another device',
    async (id: NoteId) => {
      const writer = openTestWriter((await server.person('anna')).ask, id)
      await writer.exchange()
      writer.write(0, '- [ ] milk\n')
      await writer.exchange()
    },
  ],
])(
  'restores a task and its day if the deleted line is typed again %s, even after the server removed the task',
  async (_where, bringBack) => {
    const id = await makeSentList()
    await typeOnPhone(id, (body) => body.delete(0, 11))
    await sendOnlyText(id)
    expect(tasksOnServer()).toEqual(['eggs null'])
    phone.connect()
    await waitForSync(server, phone)
    await bringBack(id)
    await waitForFollowUp(server, phone)
    expect(tasksOnServer()).toEqual(['eggs null', 'milk 2026-05-01'])
  },
)

test.each([
  ['its line', '- [ ] eggs\n', ['eggs', 'milk, oat'], '- [ ] eggs\n- [ ] milk, oat\n'],
  ['the whole list', 'Nothing to buy', ['milk, oat'], 'Nothing to buy\n\n- [ ] milk, oat'],
])(
  'renaming a subtask keeps it, with its day, if another device has deleted %s',
  async (_what, left, names, text) => {
    const id = await makeSentList()
    const milk = (await tasksOn(phone, id)).find(({ name }) => name === 'milk')
    phone.connect()
    tablet.connect()
    await waitForSync(server, phone, tablet)
    await tablet.write(changeNoteText, { noteId: id, content: left })
    await waitForFollowUp(server, phone, tablet)
    await phone.write(renameTask, milk?.id ?? idFrom(''), 'milk, oat')
    await waitForFollowUp(server, phone, tablet)
    const tasks = await tasksOn(tablet, id)
    expect(tasks.map(({ name }) => name)).toEqual(names)
    expect(tasks.at(-1)).toEqual({ ...milk, name: 'milk, oat' })
    expect(await textOn(tablet, id)).toBe(text)
  },
)

test.each<[string, (note: NoteId, task: ThingId) => Promise<unknown>]>([
  ['the task', (_note, task) => phone.write(deleteTask, task)],
  ['its line', (noteId) => phone.write(changeNoteText, { noteId, content: '- [ ] eggs\n' })],
  ['its note', (noteId) => phone.write(deleteNotes, [noteId])],
])(
  'a name that is saved late doesn’t restore a subtask after the same device has deleted %s',
  async (_what, remove) => {
    const id = await makeSentList()
    const milk = (await tasksOn(phone, id)).find(({ name }) => name === 'milk')
    const taskId = milk?.id ?? idFrom<ThingId>('')
    phone.connect()
    await waitForSync(server, phone)
    await remove(id, taskId)
    await waitForFollowUp(server, phone)
    await phone.write(renameTask, taskId, 'milk, oat')
    expect((await tasksOn(phone, id)).map(({ name }) => name)).not.toContain('milk, oat')
  },
)

test('keeps the task of a line that one device deletes while another one writes in it', async () => {
  const id = await phone.write(async (ctx) => {
    const note = await makeNote(ctx, { content: '- [ ] eggs\n- [ ] milk' })
    await checklistForNewNote(ctx, note.id)
    return note.id
  })
  const [, milk] = await tasksOn(phone, id)
  await phone.write(
    setTaskDays,
    [{ taskId: milk?.id ?? idFrom(''), day: { dueOn: '2026-05-01' } }],
    'UTC',
  )
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  const anna = await server.person('anna')
  const [one, other] = [1, 2].map(() => openTestWriter(anna.ask, id))
  for (const writer of [one, other]) await writer?.exchange()
  one?.write(21, ', oat')
  other?.document.getText('body').delete(10, 11)
  // Even with 60 new lines, the server must link the restored line to its task in this exchange,
  // because a real device would delete the task next.
  other?.write(0, '- [ ] tea\n'.repeat(60))
  for (const writer of [one, other]) await writer?.exchange()
  const teas = Array.from({ length: 60 }, () => 'tea null')
  expect(tasksOnServer()).toEqual(['eggs null', 'milk, oat 2026-05-01', ...teas])
})

test.each([
  ['first', ['phone', 'tablet']],
  ['last', ['tablet', 'phone']],
])(
  'a list stays open if one device completes it while another one adds an item, which arrives %s',
  async (_when, order) => {
    const id = await makeSentList()
    const devices = { phone, tablet }
    tablet.connect()
    await waitForSync(server, tablet)
    await tablet.disconnect()
    await typeOnPhone(id, (body) => body.insert(0, '- [ ] tea\n'))
    const lists = Sql`SELECT id, state FROM entities WHERE parent_entity_id IS NULL`
    const list = await tablet.db.get<{ id: ThingId }>(lists)
    await tablet.write(completeTask, list?.id ?? idFrom(''))
    for (const name of order) {
      const device = devices[name as keyof typeof devices]
      device.connect()
      await waitForFollowUp(server, device)
    }
    await waitForSync(server, phone, tablet)
    expect(await phone.db.getAll(lists)).toEqual([{ id: list?.id, state: 'open' }])
    const states = (await tasksOn(tablet, id)).map(({ name, state }) => `${name} ${state}`)
    expect(states).toEqual(['eggs done', 'milk done', 'tea open'])
  },
)

test('a list is open again if one device ticks and unticks an item while another one deletes the rest', async () => {
  const id = await makeSentList()
  tablet.connect()
  await waitForSync(server, tablet)
  await tablet.write(changeNoteText, { noteId: id, content: '- [ ] milk\n' })
  await waitForFollowUp(server, tablet)
  const milk = (await tasksOn(phone, id)).find(({ name }) => name === 'milk')
  for (const change of [completeTask, reopenTask]) await phone.write(change, milk?.id ?? idFrom(''))
  phone.connect()
  await waitForFollowUp(server, phone, tablet)
  const states = await tablet.db.getAll(Sql`SELECT state FROM entities WHERE deleted_at IS NULL`)
  expect(states).toEqual([{ state: 'open' }, { state: 'open' }])
})

test('a task’s name doesn’t keep a letter that was typed in its line and deleted again', async () => {
  const id = await phone.write(async (ctx) => {
    const note = await makeNote(ctx, { content: '- [ ] oat milk' })
    await checklistForNewNote(ctx, note.id)
    return note.id
  })
  phone.connect()
  await expect.poll(phone.unsent).toEqual([])
  await phone.disconnect()
  const anna = await server.person('anna')
  const rows = accountRows(server.context.db, anna.userId)
  const writer = openTestWriter(anna.ask, id)
  await writer.exchange()
  writer.write(14, 'x')
  await writer.exchange()
  updateChecklistTasks(rows, id, { now: isoNow() })
  writer.document.getText('body').delete(14, 1)
  await writer.exchange()

  await phone.write(editNoteDocument, id, (document: Y.Doc) =>
    document.getText('body').insert(6, 'cold '),
  )
  phone.connect()
  await waitForFollowUp(server, phone)
  expect(await tasksOn(phone, id)).toMatchObject([{ name: 'cold oat milk' }])
})

test('a task that was deleted and restored offline stays, although its deletion waits for a tick in a note', async () => {
  const { taskId } = await phone.write(addTask, { name: 'Party', zone: 'UTC' })
  const cake = await phone.write(addSubtask, { taskId, name: 'Cake' })
  await phone.write(convertToNote, taskId)
  phone.connect()
  await waitForFollowUp(server, phone)
  await phone.disconnect()
  await phone.write(completeTask, cake)
  await phone.write(restoreTask, await phone.write(deleteTask, taskId))
  phone.connect()
  await waitForFollowUp(server, phone)
  const sql = Sql`SELECT name FROM entities WHERE id = ? AND deleted_at IS NULL`
  expect(await phone.db.get(sql, [taskId])).toEqual({ name: 'Party' })
})

test('keeps lines and tasks in step when two devices change checklists offline', async () => {
  const pick = numbersFrom(SEED)
  const ids: NoteId[] = []
  for (let note = 0; note < NOTES; note++) {
    const lines = [0, 1, 2, 3].map(() => `- [ ] ${newWord()}\n`).join('')
    const made = await phone.write(async (ctx) => {
      const { id } = await makeNote(ctx, { content: `List ${note}\n\n${lines}End` })
      await checklistForNewNote(ctx, id)
      return id
    })
    ids.push(made)
  }
  await syncBoth(ids, async () => {})

  for (let round = 0; round < ROUNDS; round++) {
    const notes = await Promise.all(ids.map((id) => lookAt(id)))
    for (const note of notes) {
      for (const [name, device] of Object.entries({ phone, tablet })) {
        for (let step = pick(4); step > 0; step--) {
          note.story.push(`${name}: ${await changeSomething(device, idFrom(note.id), pick)}`)
        }
      }
      const tasks = [...(await tasksOn(phone, note.id)), ...(await tasksOn(tablet, note.id))]
      for (const { name, day } of tasks) if (day) note.dated.add(wordIn(name))
    }
    const faults = async () => (await Promise.all(notes.map(faultsOf))).join('')
    await syncBoth(ids, () => expect.poll(faults, { interval: 200 }).toBe(''))
  }
}, 3_600_000)

async function syncBoth(noteIds: NoteId[], check: () => Promise<void>): Promise<void> {
  phone.connect()
  tablet.connect()
  await waitForSync(server, phone, tablet)
  // Each device gets the documents of the notes only by opening them.
  const open = [phone, tablet].flatMap((device) => noteIds.map((id) => device.openNoteText(id)))
  await expect.poll(() => open.every(({ doc }) => doc !== null), { interval: 100 }).toBe(true)
  await waitForSync(server, phone, tablet)
  await check()
  await waitForSync(server, phone, tablet)
  for (const note of open) note.close()
  await phone.disconnect()
  await tablet.disconnect()
}

type Note = Awaited<ReturnType<typeof lookAt>>

async function lookAt(id: string) {
  return { id, before: await textOn(phone, id), story: [] as string[], dated: new Set<string>() }
}

/** Empty if the note's lines match its tasks. */
async function faultsOf({ id, before, story, dated }: Note): Promise<string> {
  const text = await textOn(phone, id)
  const tasks = await tasksOn(phone, id)
  const worded = boxLinesOf(text).filter(({ words }) => words !== '')
  const lines = worded.map(({ words, ticked }) => `${words} ${ticked ? 'done' : 'open'}`).sort()
  const shown = tasks.map(({ name, state }) => `${name} ${state}`).sort()
  const undated = [...dated].filter((word) => {
    const pattern = new RegExp(`${word}\\b`, 'g')
    const appearsOnce = [before, text].every((each) => [...each.matchAll(pattern)].length <= 1)
    const itsTasks = tasks.filter(({ name }) => wordIn(name) === word)
    // A line that both devices moved appears twice, and only one copy's task has the day.
    return appearsOnce && itsTasks.length === 1 && itsTasks[0]?.day === null
  })
  if (lines.join() === shown.join() && undated.length === 0) return ''
  const facts = { before, text, story, lines, shown, undated }
  return `${JSON.stringify(facts, null, 2)}\n`
}

async function changeSomething(
  device: TestDevice,
  noteId: NoteId,
  pick: (below: number) => number,
): Promise<string> {
  const type = (edit: (body: Y.Text) => void) =>
    device.write(editNoteDocument, noteId, (document: Y.Doc) => edit(document.getText('body')))
  const lines = boxLinesOf(await textOn(device, noteId))
  const tasks = await tasksOn(device, noteId)
  const line = lines[pick(lines.length + 1)]
  const task = tasks[pick(tasks.length + 1)]
  const what = pick(7)

  if (task && what === 0) {
    await device.write(setTaskDays, [{ taskId: task.id, day: { dueOn: '2026-05-01' } }], 'UTC')
    return `a day for ${task.name}`
  }
  if (task && what <= 2) {
    await device.write(task.state === 'done' ? reopenTask : completeTask, task.id)
    return `${task.state === 'done' ? 'reopen' : 'complete'} ${task.name}`
  }
  if (!line) {
    const word = newWord()
    await type((body) => body.insert(0, `- [ ] ${word}\n`))
    return `new ${word}`
  }
  switch (what) {
    case 3: {
      const more = ` and${newWord()}`
      await type((body) => body.insert(line.wordsEnd, more))
      return `write${more} after ${line.words}`
    }
    case 4:
      await type((body) => cut(body, line))
      return `delete ${line.words}`
    case 5: {
      const to = lines[pick(lines.length)]?.lineStart ?? 0
      await type((body) => {
        const text = cut(body, line)
        body.insert(to > line.lineStart ? to - text.length : to, text)
      })
      return `move ${line.words}`
    }
    default:
      await type((body) => {
        body.delete(line.boxAt, 1)
        body.insert(line.boxAt, line.ticked ? ' ' : 'x')
      })
      return `${line.ticked ? 'untick' : 'tick'} ${line.words}`
  }
}

function cut(body: Y.Text, { lineStart, lineEnd }: BoxLine): string {
  const line = body.toString().slice(lineStart, lineEnd + 1)
  body.delete(lineStart, line.length)
  return line
}

let wordCount = 0

const newWord = () => `word${++wordCount}`
const wordIn = (name: string) => /^word\d+/.exec(name)?.[0] ?? name

/** Random, but the same in every run. */
function numbersFrom(seed: number) {
  let state = seed
  return (below: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % below
  }
}
