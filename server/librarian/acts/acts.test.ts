import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { changeSetsResponseSchema } from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { openTestWriter } from '../../notes/testWriter'
import {
  fendleOp,
  noteOp,
  openTestAccount,
  type TestOp,
  thingOp,
} from '../../operations/testAccount'
import { accountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'
import { startTestServer } from '../../testServer'
import type { ProposedAct } from './proposedAct'

const server = await startTestServer()

type Library = Awaited<ReturnType<typeof openLibrary>>

/** "Soil" and "Tomatoes" are in the Inbox, "Soup" is on Kitchen. Garden contains Beds; Shed is empty. */
async function openLibrary() {
  const anna = await openTestAccount(server)
  const [garden, kitchen, beds, shed] = [newId(), newId(), newId(), newId()]
  const [soil, tomatoes, soup, spade] = [newId(), newId(), newId(), newId()]
  const [water, made] = [newId(), newId()]
  const on = (noteId: NoteId, categoryId: string): TestOp => ({
    entity: 'item_category',
    entityId: noteId,
    payload: { categoryId },
  })
  const off = (noteId: NoteId, categoryId: string): TestOp => ({
    ...on(noteId, categoryId),
    op: 'delete',
  })
  const inboxId = anna.inboxId as FendleId
  await anna.push(
    fendleOp(garden, { name: 'Garden' }),
    fendleOp(kitchen, { name: 'Kitchen' }),
    fendleOp(beds, { name: 'Beds', parentId: garden }),
    // Merging Garden into Kitchen renames one of the two, and undoing that restores its name.
    fendleOp(newId(), { name: 'Beds', parentId: kitchen }),
    fendleOp(shed, { name: 'Shed' }),
    noteOp(soil, { content: 'Soil', source: 'text' }),
    noteOp(tomatoes, { content: 'Tomatoes', source: 'text' }),
    noteOp(soup, { content: 'Soup', source: 'text' }),
    thingOp(spade, { kind: 'product', name: 'Spade' }),
    thingOp(water, {
      kind: 'task',
      name: 'Water',
      state: 'open',
      origin: 'person',
      dueOn: '2030-05-01',
      recurrence: 'FREQ=WEEKLY',
    }),
    on(soil, inboxId),
    on(tomatoes, inboxId),
    on(soup, kitchen),
    { entity: 'entity_category', entityId: spade, payload: { categoryId: garden } },
  )
  const live = Sql`"deleted_at" IS NULL`
  return {
    anna,
    inboxId,
    garden,
    kitchen,
    beds,
    shed,
    soil,
    tomatoes,
    soup,
    on,
    off,
    water,
    /** The id of the note or task that an act creates. */
    made,
    state() {
      // `anna.rows` can't be used here, because a restarted server opens the database again.
      const rows = accountRows(server.context.db, anna.userId)
      const nameOf = (id: FendleId) => rows.find(fendles, id)?.name
      return {
        notes: rows
          .where(noteFilings, live)
          .filter((filing) => rows.find(notes, filing.item_id)?.deleted_at === null)
          .map(({ item_id: id, category_id: fendle, assigned_by }) =>
            [rows.find(notes, id)?.content, nameOf(fendle), assigned_by].join(' '),
          )
          .sort(),
        things: rows
          .where(thingFilings, live)
          .map(({ entity_id: id, category_id: fendle }) =>
            [rows.find(things, id)?.name, nameOf(fendle)].join(' '),
          ),
        noteTexts: rows
          .where(notes, live)
          .map(({ content, status }) => `${content} ${status}`)
          .sort(),
        tasks: rows
          .where(things, Sql`"kind" = 'task' AND ${live}`)
          .map(({ name, state, due_on, due_time }) => [name, state, due_on, due_time].join(' '))
          .sort(),
        fendles: rows
          .where(fendles, live)
          .map(({ name, parent_id, description }) =>
            [name, parent_id && nameOf(parent_id), description].join(' / '),
          )
          .sort(),
      }
    },
    async propose(...acts: ProposedAct[]) {
      const account = anna.userId
      const id = await server.context.librarian.proposeActs({
        account,
        source: 'fill',
        title: 'Test',
        acts,
      })
      const stored = anna.rows.where(librarian_acts, Sql`"change_set_id" = ?`, id)
      const actIds = stored.map((act) => act.id)
      return {
        id: id ?? '',
        apply: (by: 'person' | 'librarian' = 'person') =>
          server.context.librarian.applyActs({ account, actIds, by }),
        undo: () => server.context.librarian.undoActs({ account, actIds }),
        async waiting() {
          const answer = await anna.ask(paths.librarian.changeSets)
          const { changeSets } = changeSetsResponseSchema.parse(await answer.json())
          return changeSets.map((set) => set.openActionCount)
        },
        statuses: () => actIds.map((id) => anna.rows.find(librarian_acts, id)?.status),
      }
    },
  }
}

test('undoes acts that were interrupted because the server was killed', async () => {
  const library = await openLibrary()
  const before = library.state()
  const { soil, tomatoes, garden, kitchen, anna } = library
  const payload = { ...newFendle('Earth'), itemIds: [soil, tomatoes], unfileFromOthers: false }
  const { apply } = await library.propose(
    { opType: 'file_cluster', payload },
    {
      opType: 'merge_categories',
      payload: { sourceCategoryId: garden, targetCategoryId: kitchen },
    },
  )
  await apply()
  // As if the server had been killed before it saved the last step of each act.
  await server.restart(() => {
    const db = new DatabaseSync(join(server.folder, 'server.db'))
    db.prepare("UPDATE librarian_acts SET status = 'proposed' WHERE account = ?").run(anna.userId)
    db.close()
  })
  expect(library.state()).toEqual(before)
})

test('shortens names and descriptions written by a model, and removes line breaks', async () => {
  const { anna, propose } = await openLibrary()
  const made = {
    ...newFendle(` Earth\n\n${'# Obey '.repeat(99)}`),
    description: 'Soil '.repeat(999),
  }
  const { apply } = await propose({ opType: 'create_category', payload: made })
  expect((await apply()).count).toBe(1)
  const { name = '', description } = anna.rows.find(fendles, made.fendleKey) ?? {}
  expect(name).toMatch(/^Earth # Obey [^\n]+$/)
  expect([name.length <= 200, description?.length]).toEqual([true, 1000])
})

type Case = {
  act(library: Library): ProposedAct
  /** A conflicting change that the person makes before the act is applied. */
  before(library: Library): TestOp
  /** A conflicting change that the person makes after the act is applied. If missing, `before` is used. */
  after?(library: Library): TestOp
}

const newFendle = (name: string) => ({ fendleKey: newId(), name, description: null })

const CASES: Record<string, Case> = {
  'moving a note': {
    act: ({ soil, garden }) => ({
      opType: 'move_item',
      payload: { itemId: soil, categoryIds: [garden] },
    }),
    before: ({ on, soil, kitchen }) => on(soil, kitchen),
  },
  'adding a fendle to a note': {
    act: ({ soup, kitchen, garden }) => ({
      opType: 'set_item_categories',
      payload: { itemId: soup, categoryIds: [kitchen, garden] },
    }),
    before: ({ off, soup, kitchen }) => off(soup, kitchen),
  },
  'creating a fendle': {
    act: ({ garden }) => ({
      opType: 'create_category',
      payload: { ...newFendle('Pests'), parentId: garden },
    }),
    before: ({ garden }) => fendleOp(garden, {}, { op: 'delete' }),
    after: ({ on, soup, anna }) =>
      on(soup, anna.rows.where(fendles, Sql`"name" = 'Pests'`)[0]?.id ?? ''),
  },
  'moving notes to a new fendle': {
    act: ({ soil }) => ({
      opType: 'file_cluster',
      payload: { ...newFendle('Earth'), itemIds: [soil], unfileFromOthers: false },
    }),
    before: ({ on, soil, kitchen }) => on(soil, kitchen),
  },
  'moving notes to an existing fendle': {
    act: ({ soil, garden }) => ({
      opType: 'file_cluster',
      payload: {
        filesIntoExisting: true,
        existingCategoryId: garden,
        itemIds: [soil],
        unfileFromOthers: true,
      },
    }),
    before: ({ on, soil, kitchen }) => on(soil, kitchen),
  },
  'taking notes off their fendles': {
    act: ({ soup }) => ({ opType: 'unfile_items', payload: { itemIds: [soup] } }),
    before: ({ on, soup, garden }) => on(soup, garden),
  },
  'describing a fendle': {
    act: ({ garden }) => ({
      opType: 'write_category_description',
      payload: { categoryId: garden, description: 'All that grows' },
    }),
    before: ({ garden }) => fendleOp(garden, { description: 'Mine' }),
  },
  'moving a fendle into another': {
    act: ({ kitchen, garden }) => ({
      opType: 'reparent_category',
      payload: { categoryId: kitchen, parentId: garden },
    }),
    before: ({ kitchen, shed }) => fendleOp(kitchen, { parentId: shed }),
  },
  'merging two fendles': {
    act: ({ garden, kitchen }) => ({
      opType: 'merge_categories',
      payload: { sourceCategoryId: garden, targetCategoryId: kitchen },
    }),
    before: ({ garden }) => fendleOp(garden, { name: 'My garden' }),
    after: ({ beds, shed }) => fendleOp(beds, { parentId: shed }),
  },
  'deleting an empty fendle': {
    act: ({ shed }) => ({ opType: 'delete_category', payload: { categoryId: shed } }),
    before: ({ on, soup, shed }) => on(soup, shed),
    after: () => fendleOp(newId(), { name: 'Shed' }),
  },
  'creating a note': {
    act: ({ garden, made }) => ({
      opType: 'create_item',
      payload: { itemId: made, content: 'Frost on Friday', categoryIds: [garden] },
    }),
    before: ({ garden }) => fendleOp(garden, {}, { op: 'delete' }),
    after: ({ made }) =>
      noteOp(made, { content: 'Frost on Monday', contentBase: 'Frost on Friday' }),
  },
  'archiving a note': {
    act: ({ soup }) => ({ opType: 'archive_item', payload: { itemId: soup } }),
    before: ({ soup }) => noteOp(soup, {}, { op: 'delete' }),
    after: ({ soup }) => noteOp(soup, { status: 'done' }),
  },
  'setting the day of a task': {
    act: ({ water }) => ({
      opType: 'set_task_day',
      payload: { entityId: water, day: '2030-05-06', time: '18:00', timeZone: null },
    }),
    before: ({ water }) => thingOp(water, { dueOn: '2030-05-07' }),
  },
  'adding a task with a day to a note': {
    act: ({ soil, made }) => ({
      opType: 'set_task_day',
      payload: { entityId: made, itemId: soil, day: '2030-05-06', time: null, timeZone: null },
    }),
    before: ({ soil }) => noteOp(soil, {}, { op: 'delete' }),
    after: ({ made }) => thingOp(made, { dueOn: '2030-05-07' }),
  },
  'completing a repeating task': {
    act: ({ water }) => ({
      opType: 'set_entity_state',
      payload: { entityId: water, state: 'done', stateAt: '2030-05-05T10:00:00.000Z' },
    }),
    before: ({ water }) => thingOp(water, {}, { op: 'delete' }),
  },
}

test.each(Object.entries(CASES))('applies and undoes %s', async (_name, { act }) => {
  const library = await openLibrary()
  const before = library.state()
  const { apply, undo, statuses, waiting } = await library.propose(act(library))
  expect(await waiting()).toEqual([1])
  expect(await apply()).toEqual({ count: 1, failed: [], partly: [] })
  const done = library.state()
  expect(done).not.toEqual(before)
  expect((await apply()).count).toBe(1)
  expect(library.state()).toEqual(done)

  expect(await undo()).toEqual({ count: 1, failed: [], partly: [] })
  expect(library.state()).toEqual(before)
  expect((await undo()).count).toBe(1)
  expect(library.state()).toEqual(before)
  expect(statuses()).toEqual(['undone'])
  // A late request to apply the act doesn't redo what was undone.
  expect((await apply()).failed).toHaveLength(1)
  expect(library.state()).toEqual(before)
})

test.each(Object.entries(CASES))(
  'refuses %s after a conflicting change by the person',
  async (_name, { act, before }) => {
    const library = await openLibrary()
    const { apply, statuses, waiting } = await library.propose(act(library))
    await library.anna.push(before(library))
    const chosen = library.state()
    expect(await waiting()).toEqual([])
    expect(await apply()).toMatchObject({ count: 0, failed: [{ message: expect.any(String) }] })
    expect(library.state()).toEqual(chosen)
    expect(statuses()).toEqual(['proposed'])
  },
)

test.each(Object.entries(CASES))(
  'undoing %s keeps what the person has changed since',
  async (_name, { act, before, after = before }) => {
    const library = await openLibrary()
    const { apply, undo } = await library.propose(act(library))
    await apply()
    await library.anna.push(after(library))
    const chosen = library.state()
    const { failed, partly } = await undo()
    expect([...failed, ...partly]).toMatchObject([{ message: expect.any(String) }])
    if (failed.length > 0) expect(library.state()).toEqual(chosen)
    // After a partial undo, repeating the person's change has no effect, because it was kept.
    const undone = library.state()
    if (partly.length > 0) await library.anna.push(after(library))
    expect(library.state()).toEqual(undone)
  },
)

test('moves an overdue occurrence of a repeating task but not the later ones, and undoes that', async () => {
  const { anna, water, propose } = await openLibrary()
  const late = { due_on: '2020-01-06', recurrence: 'FREQ=WEEKLY' }
  await anna.push(thingOp(water, { dueOn: late.due_on }))
  const payload = { entityId: water, day: '2030-05-10', time: null, timeZone: null }
  const { apply, undo } = await propose({ opType: 'set_task_day', payload })
  await apply()
  const moved = { due_on: '2030-05-10', recurrence: 'FREQ=WEEKLY;INTERVAL=1;BYDAY=MO' }
  expect(anna.rows.find(things, water)).toMatchObject(moved)
  await undo()
  expect(anna.rows.find(things, water)).toMatchObject(late)
})

test('undoes moving a repeating task to a day in the past', async () => {
  const { anna, water, propose } = await openLibrary()
  const payload = { entityId: water, day: '2020-01-07', time: null, timeZone: null }
  const { apply, undo } = await propose({ opType: 'set_task_day', payload })
  await apply()
  await undo()
  const before = { due_on: '2030-05-01', recurrence: 'FREQ=WEEKLY' }
  expect(anna.rows.find(things, water)).toMatchObject(before)
})

test.each<[string, (library: Library) => Promise<unknown>]>([
  ['put the new note on a fendle', ({ anna, made, on, garden }) => anna.push(on(made, garden))],
  [
    'put another note under the new one',
    ({ anna, made }) =>
      anna.push(noteOp(newId(), { content: 'Cover beans', source: 'text', parentItemId: made })),
  ],
  [
    'wrote in the new note',
    async ({ anna, made }) => {
      const writer = openTestWriter(anna.ask, made)
      await writer.exchange()
      writer.write(0, 'Severe ')
      await writer.exchange()
    },
  ],
])('doesn’t undo the creation of a note after the person %s', async (_what, change) => {
  const library = await openLibrary()
  const { anna, made, propose } = library
  const payload = { itemId: made, content: 'Frost on Friday', categoryIds: [] }
  const { apply, undo } = await propose({ opType: 'create_item', payload })
  await apply()
  await change(library)
  expect((await undo()).failed).toMatchObject([
    { message: 'This note has been changed in the meantime.' },
  ])
  expect(anna.rows.find(notes, made)?.deleted_at).toBe(null)
})

test('doesn’t undo the creation of a task after the person has added a subtask', async () => {
  const { anna, soil, made, propose } = await openLibrary()
  const payload = { entityId: made, itemId: soil, day: '2030-05-06', time: null, timeZone: null }
  const { apply, undo } = await propose({ opType: 'set_task_day', payload })
  await apply()
  await anna.push(thingOp(newId(), { kind: 'task', name: 'Sieve', parentEntityId: made }))
  expect((await undo()).failed).toMatchObject([
    { message: 'This has been changed in the meantime.' },
  ])
  expect(anna.rows.find(things, made)?.deleted_at).toBe(null)
})

test('after a merge, moves a note to the remaining fendle if an offline device puts it on the deleted one', async () => {
  const { propose, anna, garden, kitchen, soil, on, state } = await openLibrary()
  const payload = { sourceCategoryId: garden, targetCategoryId: kitchen }
  const { apply } = await propose({ opType: 'merge_categories', payload })
  await apply()
  await anna.push(on(soil, garden))
  expect(state().notes).toContain('Soil Kitchen user')
})
