/*
 * Checks how the server answers pushed operations on things and which rows it has stored
 * afterwards. The tests share one server, but `beforeEach` opens an account and adds an open task
 * for each of them, so a query over the whole account sees only the rows of that test. Tests push
 * operations, compare the outcomes and read the rows directly. Some also write rows directly, to
 * set up a state that the operations don't easily produce. Many set the time of a change with
 * `minutesFromNow`, because that time can differ from the order of arrival.
 */
import { newId } from '@fendles/core/ids/recordId'
import { testOccurrence } from '@fendles/core/recipes/records/testRecords'
import { connections, synced_records } from '@fendles/core/schema/calendarTables'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { startTestServer, type TestServer } from '../testServer'
import { saveOwnThing } from '../things/ownThing'
import {
  minutesFromNow,
  noteOp,
  openTestAccount,
  type TestAccount,
  type TestOp,
  thingOp,
} from './testAccount'

let server: TestServer
let anna: TestAccount
let id: string

beforeAll(async () => {
  server = await startTestServer()
})
afterAll(() => server.stop())
beforeEach(async () => {
  anna = await openTestAccount(server)
  id = newId()
  await anna.push(thingOp(id, { name: 'Call Ann', kind: 'task', state: 'open', stateAt: null }))
})

test.each([
  [
    'a change of a field that has the expected value',
    { dueOn: '2026-05-01', expectedFields: { dueOn: null } },
    'applied',
  ],
  [
    'a change of a field that has another value by now',
    { dueOn: '2026-05-01', expectedFields: { dueOn: '2026-04-01' } },
    'entity_changed',
  ],
  ['a state that only another kind of thing has', { state: 'watched' }, 'not_valid'],
  ['details nested a thousand levels deep', { attributes: nested(1000) }, 'not_valid'],
])('answers "$2" to %s', async (_what, payload, outcome) => {
  expect(await anna.outcomes(thingOp(id, payload))).toEqual([outcome])
  // A refused operation must not have written anything, so the day is still null in every case but
  // the applied one.
  expect(anna.rows.find(things, id)?.due_on).toBe(outcome === 'applied' ? '2026-05-01' : null)
})

test.each([
  ['book', 'not_valid'],
  // A task's name contains everything that somebody typed, so it may be longer.
  ['task', 'applied'],
])('answers "$1" to a new %s with a long name', async (kind, outcome) => {
  // The limit for a book's name is below 201 characters, while `refuseWrongValues` skips the
  // length check for tasks.
  expect(await anna.outcomes(thingOp(newId(), { kind, name: 'x'.repeat(201) }))).toEqual([outcome])
})

// The number is the time of the change in minutes from now, and the deletion is pushed just before
// the change. A year ahead is 365 × 1,440 = 525,600 minutes. An empty payload asks for the thing
// to be restored, so it works even with a time before the deletion.
test.each([
  [
    'stays deleted after a rename made before the deletion',
    { name: 'Call Ben' },
    -5,
    'stale',
    false,
  ],
  [
    'stays deleted after a later tick',
    { state: 'done', expectedFields: { state: 'open' } },
    5,
    'stale',
    false,
  ],
  [
    'stays deleted after a later move in its list, by a device whose clock is a year ahead',
    { listSortKey: 'manual:1' },
    525_600,
    'stale',
    false,
  ],
  ['comes back after a later rename', { name: 'Call Ben' }, 5, 'applied', true],
  ['comes back when a device whose clock is behind undoes the deletion', {}, -5, 'applied', true],
])('a deleted task %s', async (_what, payload, minutes, outcome, isBack) => {
  const filing = {
    entity: 'entity_category',
    entityId: id,
    payload: { categoryId: anna.inboxId },
  }
  await anna.push(filing, thingOp(id, {}, { op: 'delete' }))
  const change = thingOp(id, payload, { clientUpdatedAt: minutesFromNow(minutes) })
  expect(await anna.outcomes(change)).toEqual([outcome])
  expect(anna.rows.find(things, id)?.deleted_at === null).toBe(isBack)
  // The filing was deleted with the task and must share its fate: one live filing if the task is
  // back, none if it stays deleted.
  expect(anna.rows.where(thingFilings, Sql`"deleted_at" IS NULL`)).toHaveLength(isBack ? 1 : 0)
})

/**
 * Both changes expect the values that a newly created thing has, so a conflict can't be the reason
 * why a thing stays deleted.
 */
const day = { dueOn: '2026-05-01', expectedFields: { dueOn: null } }
const detail = { attributes: { venueName: 'Bar' }, expectedFields: { attributes: {} } }

// The first word of `kind` is the kind of the thing, and the word “calendar” in it adds a synced
// copy. That copy is the only difference between the two event cases with the same `detail`.
test.each<[what: string, kind: string, change: Partial<TestOp>, isKept: boolean]>([
  ['comes back after a later rename', 'place', { payload: { name: 'Bar' } }, true],
  ['comes back if marked as visited later', 'place', { payload: { state: 'visited' } }, true],
  ['comes back if a detail is typed later', 'event', { payload: detail }, true],
  [
    'stays deleted if a calendar changes a detail later',
    'event in a calendar',
    { payload: detail },
    false,
  ],
  ['comes back after a later change of its day', 'task', { payload: day }, true],
  ['stays deleted after a later tick', 'task', { payload: { state: 'done' } }, false],
  [
    'stays deleted after a later move in its list',
    'task',
    { payload: { listSortKey: 'manual:1' } },
    false,
  ],
  ['comes back after a later move to another fendle', 'event', { entity: 'entity_category' }, true],
  ['comes back if the deletion is undone', 'place', {}, true],
])('a deleted thing %s, even if the operations arrive in reverse order', async (...row) => {
  const [_what, kind, change, isKept] = row
  const filed = { categoryId: anna.inboxId }
  // Runs each case with both orders of arrival, each on a thing of its own: 0 sends the later
  // change first, 1 the deletion. The times stay the same, with creation at -9, deletion at -6 and
  // the change at -3, so both runs must end alike.
  const outcomes = [0, 1].map(async (deleteFirst) => {
    const thing = newId()
    const at = (minutes: number) => ({ clientUpdatedAt: minutesFromNow(minutes) })
    await anna.push(thingOp(thing, { name: 'Cafe', kind: kind.split(' ')[0] }, at(-9)))
    if (kind.includes('calendar')) {
      const localId = { local_table: 'entities', local_id: thing, connection_id: 'phone' }
      const times = { created_at: minutesFromNow(-9), updated_at: minutesFromNow(-9) }
      anna.rows.insert(synced_records, { id: newId(), ...localId, ...times })
    }
    // A move to a fendle needs a category in its payload. The other cases start with an empty
    // payload, which `change` may replace. If it doesn't, the operation undoes the deletion.
    const payload = change.entity ? filed : {}
    const later = thingOp(thing, payload, { ...change, ...at(-3) })
    const gone = thingOp(thing, {}, { op: 'delete', ...at(-6) })
    await anna.push(...(deleteFirst ? [gone, later] : [later, gone]))
    return anna.rows.find(things, thing)?.deleted_at === null
  })
  expect(await Promise.all(outcomes)).toEqual([isKept, isKept])
})

test('an event that was moved, deleted and restored is on one fendle, even if the device’s clock was days ahead', async () => {
  const event = newId()
  const fairs = await anna.fendle('Fairs')
  // 5,000 minutes are about three and a half days, so each of these times is ahead of the server's
  // clock.
  const at = (minutes: number) => ({ clientUpdatedAt: minutesFromNow(5000 + minutes) })
  const file = (categoryId: string) => ({
    entity: 'entity_category',
    entityId: event,
    payload: { categoryId, onlyHere: true },
  })
  // The server handles all these changes in the same millisecond.
  vi.useFakeTimers({ toFake: ['Date'] })
  // `restoreThings` recognizes filings that went with a thing by their equal deletion time. The
  // inbox filing is removed by the move and the Fairs filing by the deletion, so if both got the
  // same time, the event would come back on two fendles.
  await anna.push(
    thingOp(event, { name: 'Book fair', kind: 'event' }, at(0)),
    { ...file(anna.inboxId), ...at(1) },
    { ...file(fairs), ...at(2) },
    thingOp(event, {}, { op: 'delete', ...at(3) }),
    thingOp(event, {}, at(4)),
  )
  vi.useRealTimers()
  const live = anna.rows.where(thingFilings, Sql`"deleted_at" IS NULL`)
  expect(live.map(({ category_id }) => category_id)).toEqual([fairs])
})

// The recipe and the list show two ways back: a record that refers to the recipe counts as a later
// change of it, and a renamed line brings back its list and the other line too.
test('restores a recipe that was cooked after its deletion, and a whole list if one of its lines was changed', async () => {
  const [recipe, list, line, other] = [newId(), newId(), newId(), newId()]
  const at = (minutes: number) => ({ clientUpdatedAt: minutesFromNow(minutes) })
  const deletedAt = at(-6)
  const remove = (thing: string) => thingOp(thing, {}, { op: 'delete', ...deletedAt })
  const task = { kind: 'task', name: 'Party' }
  await anna.push(
    thingOp(recipe, { name: 'Soup', kind: 'recipe' }, at(-9)),
    thingOp(list, task, at(-9)),
    thingOp(line, { ...task, parentEntityId: list }, at(-9)),
    thingOp(other, { ...task, parentEntityId: list }, at(-9)),
  )
  // The changes have the time -3 and the deletions -6, so the changes are later although they are
  // sent in the same push.
  const content = testOccurrence({ note: 'Too dry' })
  const payload = { recipeId: recipe, expectedRevision: 0, content }
  const changes = [
    { entity: 'recipe_record', entityId: newId(), payload, ...at(-3) },
    thingOp(line, { name: 'Balloons' }, at(-3)),
  ]
  const all = [recipe, list, line, other]
  const live = () => anna.rows.findAll(things, all).filter((row) => row.deleted_at === null)
  await anna.push(...[line, other, list, recipe].map(remove), ...changes)
  expect(live()).toHaveLength(4)
  // The same deletions now arrive after the changes, still with the time -6. They are older than
  // the changes, so they must not delete anything.
  await anna.push(...[line, other, list, recipe].map(remove))
  expect(live()).toHaveLength(4)
})

test.each([
  ['a deleted subtask stays deleted', false],
  ['a deleted list comes back with its subtasks', true],
])('%s if another subtask is added later, in any order of arrival', async (_what, isList) => {
  const at = (minutes: number) => ({ clientUpdatedAt: minutesFromNow(minutes) })
  const deletion = { op: 'delete', ...at(-6) } as const
  for (const isDeletedFirst of [true, false]) {
    const [list, milk, eggs] = [newId(), newId(), newId()]
    const subtask = { kind: 'task', name: 'Buy', parentEntityId: list }
    await anna.push(
      thingOp(list, { kind: 'task', name: 'Shopping' }, at(-9)),
      thingOp(milk, subtask, at(-9)),
    )
    // In the list case both tasks get the deletion time -6, which marks them as deleted together.
    // In the other case the list itself is never deleted, so the new subtask gives no reason to
    // bring back the milk.
    const deletions = (isList ? [milk, list] : [milk]).map((task) => thingOp(task, {}, deletion))
    const addition = thingOp(eggs, subtask, at(-3))
    await anna.push(...(isDeletedFirst ? [...deletions, addition] : [addition, ...deletions]))
    const live = anna.rows.findAll(things, [list, milk, eggs]).filter((row) => !row.deleted_at)
    expect(live.map((row) => row.id)).toEqual(isList ? [list, milk, eggs] : [list, eggs])
  }
})

test.each([
  ['a subtask is added', true, { kind: 'task', name: 'Speakers' }],
  ['it is renamed', false, { name: 'Party at ours' }],
  ['the deletion is undone', false, {}],
])(
  'a deleted task comes back with its note and subtasks if %s later, in any order of arrival',
  async (...row) => {
    // Each case runs four times: for older and newer apps, and with the deletion arriving before
    // or after the change.
    const [_change, isNew, payload] = row
    const at = (minutes: number) => ({ clientUpdatedAt: minutesFromNow(minutes) })
    // Older apps delete the task and its subtask with operations of their own.
    for (const isOlderApp of [false, true]) {
      for (const isDeletedFirst of [true, false]) {
        const [note, party, cake, ice, speakers] = [newId(), newId(), newId(), newId(), newId()]
        const made = at(-9)
        const link = { entity: 'item_entity', entityId: note }
        const remove = { op: 'delete', ...at(-6) } as const
        // The ice is deleted at -8, two minutes before the rest. Its different deletion time shows
        // that it didn't go with the party.
        await anna.push(
          noteOp(note, { content: 'Party', source: 'text' }, made),
          thingOp(party, { kind: 'task', name: 'Party' }, made),
          { ...link, payload: { entityId: party, anchorStart: 0, anchorText: 'Party' }, ...made },
          thingOp(cake, { kind: 'task', name: 'Cake', parentEntityId: party }, made),
          thingOp(ice, { kind: 'task', name: 'Ice', parentEntityId: party }, made),
          thingOp(ice, {}, { op: 'delete', ...at(-8) }),
        )
        // These have the same time as the deletion of the note, so the rows look as if they had
        // been deleted together.
        const own = [
          thingOp(cake, {}, remove),
          { ...link, payload: { entityId: party }, ...remove },
          thingOp(party, {}, remove),
        ]
        // Newer apps send only the deletion of the note, and the server has to find the tasks that
        // go with it.
        const deletion = [...(isOlderApp ? own : []), noteOp(note, {}, remove)]
        const change = isNew
          ? thingOp(speakers, { ...payload, parentEntityId: party }, at(-3))
          : thingOp(party, payload, at(-3))
        await anna.push(...(isDeletedFirst ? [...deletion, change] : [change, ...deletion]))
        const tasks = anna.rows.findAll(things, [party, cake, ice, speakers])
        const live = tasks.filter((task) => !task.deleted_at).map(({ id }) => id)
        // The ice is missing here on purpose: somebody had deleted it separately, so restoring the
        // party must not bring it back.
        expect(live).toEqual([party, cake, ...(isNew ? [speakers] : [])])
        expect(anna.rows.find(notes, note)).toMatchObject({ content: 'Party', deleted_at: null })
        expect(anna.rows.find(thingLinks, pairId(note, party))?.deleted_at).toBeNull()
      }
    }
  },
)

test('accepts a task that two devices have ticked', async () => {
  const tick = (minutes: number) => {
    // Both devices expect an open task that nobody has ticked. After the first tick this is no
    // longer true, but `expectThing` accepts the second one because the task is already done. It
    // ignores `stateAt`, which differs by five minutes here.
    const expectedFields = { state: 'open', stateAt: null, stateChangeId: null }
    return thingOp(id, { state: 'done', stateAt: minutesFromNow(minutes), expectedFields })
  }
  expect(await anna.outcomes(tick(0), tick(5))).toEqual(['applied', 'applied'])
})

test('keeps the tick of a checklist line whose task the server had made before the device could send it', async () => {
  const made = thingOp(id, { kind: 'task', name: 'Book', state: 'open', stateAt: null })
  const expectedFields = { state: 'open', stateAt: null, stateChangeId: null }
  const tick = thingOp(id, { state: 'done', stateAt: minutesFromNow(0), expectedFields })
  // The task exists since `beforeEach`, so `applyThing` drops the state from this creation and
  // doesn't store a state change id. The tick can therefore still expect `stateChangeId` to be
  // null.
  expect(await anna.outcomes({ ...made, opId: newId() }, tick)).toEqual(['applied', 'applied'])
  // Creating the task once more after the tick must not reopen it, although the payload says
  // `open`.
  await anna.push({ ...made, opId: newId() })
  expect(anna.rows.find(things, id)?.state).toBe('done')
})

test('a task action ticks both the task and its line in the note, or neither', async () => {
  const note = newId()
  const [open, done] = ['[ ] Call Ann', '[x] Call Ann']
  await anna.push(noteOp(note, { content: open, source: 'text' }))
  // The note comes first in the action, so a refusal of the task has to take back a change of the
  // note that was made before it.
  const action = (text: [before: string, after: string], task: object) => ({
    entity: 'task_action',
    entityId: id,
    opId: newId(),
    payload: {
      operations: [
        inner(noteOp(note, { contentBase: text[0], content: text[1] })),
        inner(thingOp(id, task)),
      ],
    },
  })
  const tick = (stateChangeId: string | null) =>
    action([open, done], { state: 'done', expectedFields: { state: 'open', stateChangeId } })
  // The task has never had this state change id, so the tick is refused, and the line in the note
  // must still be open.
  expect(await anna.outcomes(tick(newId()))).toEqual(['entity_changed'])
  expect(anna.rows.find(notes, note)?.content).toBe(open)
  const sent = tick(null)
  // Sends the identical action twice, as a device does if it didn't get the first answer. The
  // second one must not count as a conflict with the first.
  expect(await anna.outcomes(sent, sent)).toEqual(['applied', 'applied'])
  expect(anna.rows.find(notes, note)?.content).toBe(done)
  const { opId } = sent
  // The stored id is that of the whole action, not of the operation inside it, because the device
  // knows its tick by the action's id.
  expect(anna.rows.find(things, id)).toMatchObject({ state: 'done', state_change_id: opId })

  await anna.push(thingOp(id, {}, { op: 'delete' }))
  const untick = action([done, open], { state: 'open', expectedFields: { state: 'done' } })
  // Alone, a change of a deleted task is only answered with `stale`. Inside an action it has to
  // refuse everything, because the line in the note would otherwise be unticked without its task.
  expect(await anna.outcomes(untick)).toEqual(['entity_changed'])
  expect(anna.rows.find(notes, note)?.content).toBe(done)
})

test('a note’s link to a thing still counts as made by AI if its removal is undone, but not if the person adds it again', async () => {
  const note = newId()
  const link = (more: object) => ({ entity: 'item_entity', entityId: note, ...more })
  const payload = { entityId: id }
  await anna.push(noteOp(note, { content: 'x', source: 'text' }), link({ payload }))
  const linkId = pairId(note, id)
  // Written directly, because `applyThingLink` only stores `user` or keeps the author that the
  // link already has.
  anna.rows.update(thingLinks, linkId, { created_by: 'llm' })
  const madeBy = () => anna.rows.find(thingLinks, linkId)?.created_by
  const remove = link({ op: 'delete', payload })
  // `isBack` marks the undo of a removal. The removed link keeps its row, so its author can still
  // be read from there.
  await anna.push(remove, link({ payload: { ...payload, isBack: true } }))
  expect(madeBy()).toBe('llm')
  await anna.push(remove, link({ payload }))
  expect(madeBy()).toBe('user')
})

test('restores deleted tasks that are each other’s subtasks', async () => {
  const other = newId()
  await anna.push(thingOp(other, { name: 'Ann', kind: 'task', parentEntityId: id }))
  // Closes the circle with a direct write: each task is now the parent of the other.
  anna.rows.update(things, id, { parent_entity_id: other })
  const deletedAt = minutesFromNow(-1)
  // Both need the same deletion time, because subtasks are only restored with their parent if the
  // times are equal.
  for (const one of [id, other]) anna.rows.update(things, one, { deleted_at: deletedAt })
  // The circle must not lead to endless recursion. `restoreThings` clears the deletion time of
  // `id` before it looks for subtasks and finds `other`. When it then looks for the subtasks of
  // `other`, `id` is no longer deleted, so the list is empty and it stops.
  expect(await anna.outcomes(thingOp(id, {}))).toEqual(['applied'])
  expect(anna.rows.findAll(things, [id, other]).map((task) => task.deleted_at)).toEqual([
    null,
    null,
  ])
})

test('a product can become a task unless its note already has a task with that name', async () => {
  const [note, twin, lamp] = [newId(), newId(), newId()]
  const link = (entityId: string) => ({
    entity: 'item_entity',
    entityId: note,
    payload: { entityId },
  })
  // The twin can be in the note next to the task `id` because it is still a product. Its name
  // differs only by an exclamation mark, which the comparison ignores.
  await anna.push(
    noteOp(note, { content: 'x', source: 'text' }),
    thingOp(twin, { name: 'Call Ann!', kind: 'product' }),
    thingOp(lamp, { name: 'Lamp', kind: 'product' }),
    link(id),
    link(twin),
    link(lamp),
  )
  const toTask = (entityId: string) => ({
    entity: 'entity_kind',
    entityId,
    payload: { from: 'product', to: 'task' },
  })
  const [refused, changed] = await anna.push(toTask(twin), toTask(lamp))
  // The message has the name of the existing task, without the twin's exclamation mark.
  expect(refused?.message).toBe('Its note already has the task “Call Ann”.')
  expect(changed?.result).toBe('applied')
  expect(anna.rows.find(things, lamp)).toMatchObject({ kind: 'task', state: 'open' })

  // The same payload is accepted for the lamp, which was a product before, and refused for `id`,
  // which was created as a task. Undoing also removes the state that the lamp got as a task.
  const undo = { from: 'task', to: 'product' }
  expect(await anna.outcomes({ ...toTask(lamp), payload: undo })).toEqual(['applied'])
  expect(anna.rows.find(things, lamp)).toMatchObject({ kind: 'product', state: null })
  const [task] = await anna.push({ ...toTask(id), payload: undo })
  expect(task?.message).toBe('A task cannot become a product.')
})

test('the page of a product that became a task isn’t saved as a product again', async () => {
  const [note, lamp, productUrl] = [newId(), newId(), 'https://shop.example/lamp']
  await anna.push(
    thingOp(lamp, { name: 'Lamp', kind: 'product', attributes: { productUrl } }),
    noteOp(note, { content: `Lamp\n\n${productUrl}`, source: 'text' }),
    { entity: 'item_entity', entityId: note, payload: { entityId: lamp } },
    { entity: 'entity_kind', entityId: lamp, payload: { from: 'product', to: 'task' } },
  )
  const context = { rows: anna.rows, now: minutesFromNow(0) }
  const onPage = { kind: 'product', name: 'Lamp', needsOwnNote: false, details: {} } as const
  // The note still has the address of the page, so its product is saved again under the old kind.
  // It has to be recognized as the lamp that is now a task.
  saveOwnThing(context, { noteId: note, link: productUrl }, onPage)
  // Searches by name alone, so that a second row of any kind would be found.
  const lamps = anna.rows.where(things, Sql`"name" = 'Lamp'`)
  expect(lamps.map(({ kind }) => kind)).toEqual(['task'])
})

test('merges the settings of a calendar connection, and updates an event’s synced fields only after the event itself has changed', async () => {
  const [connection, copy, rename] = [newId(), newId(), newId()]
  const connect = (payload: object) => ({ entity: 'connection', entityId: connection, payload })
  const sync = (payload: object) => ({ entity: 'synced_record', entityId: copy, payload })
  const settings = { deleteThere: 'ask', alsoSendTo: null }
  const copyKey = { connectionId: connection, localTable: 'entities', localId: id }
  // The second `connect` sends only `calendars`, and the settings from the first must survive it.
  await anna.push(
    connect({ provider: 'apple_calendar', kind: 'device', settings }),
    connect({ settings: { calendars: {} } }),
    sync({ ...copyKey, syncedFields: { name: 'Call', edit: 1 } }),
  )
  // Waits for the operation `rename`, whose id is chosen in advance. In `syncedFields`, null
  // removes a field.
  const edit = sync({ localId: id, requiresEntityOpId: rename, syncedFields: { edit: null } })
  expect(await anna.outcomes(edit)).toEqual(['not_started'])
  const renaming = thingOp(id, { name: 'Call Ben' }, { opId: rename })
  // The same edit is sent again after the rename, so `not_started` must not be a final answer.
  expect(await anna.outcomes(renaming, edit)).toEqual(['applied', 'applied'])
  const stored = JSON.parse(anna.rows.find(connections, connection)?.settings ?? '')
  expect(stored).toEqual({ ...settings, calendars: {} })
  // Only `edit` is gone. The name is still “Call”, although the event is now “Call Ben”, because
  // the edit didn't send a name.
  expect(anna.rows.find(synced_records, copy)?.synced_fields).toBe('{"name":"Call"}')
})

test('a failing operation doesn’t block others and can succeed later', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  // Unusable stored details make the rename fail with an error that isn't a refusal. The second
  // operation is about another task and must not be affected.
  anna.rows.update(things, id, { attributes: 'broken' })
  const rename = thingOp(id, { name: 'Call Ben', expectedFields: { name: 'Call Ann' } })
  const ops = [{ ...rename, opId: newId() }, thingOp(newId(), { name: 'Rest', kind: 'task' })]
  expect(await anna.outcomes(...ops)).toEqual(['error', 'applied'])
  anna.rows.update(things, id, { attributes: {} })
  // Sends the same operations with the same ids. The failed one is tried again, and its expected
  // name still matches because the failure left nothing behind.
  expect(await anna.outcomes(...ops)).toEqual(['applied', 'applied'])
  vi.restoreAllMocks()
})

function inner(op: object) {
  // The defaults come before `op`, so values that the operation already has win.
  return { opId: newId(), op: 'upsert', clientUpdatedAt: minutesFromNow(0), ...op }
}

test('merges what two devices changed about a book with the details from its web page', async () => {
  const book = newId()
  const mark = (source: string, minutes = 0) => ({ source, fetchedAt: minutesFromNow(minutes) })
  await anna.push(thingOp(book, { name: 'Dune', kind: 'book', attributes: {} }))
  // Stored directly as details from a web page, which the devices haven't seen yet: their changes
  // below expect a book without any details.
  anna.rows.update(things, book, {
    attributes: { publisher: 'Ace', authors: ['F. H.'] },
    attribute_meta: { publisher: mark('source_page'), authors: mark('source_page') },
  })
  const noDetails = { attributes: {}, attributeMeta: {} }
  // Both devices send the state `reading` and expect none, so the second one to arrive finds it
  // already set and is still accepted.
  const reach = (page: number, minutes: number) => {
    const attributeMeta = { progress: mark('user', minutes) }
    const begun = { state: 'reading', expectedFields: { ...noDetails, state: null } }
    return thingOp(book, { attributes: { progress: { page } }, attributeMeta, ...begun })
  }
  const type = (name: string, value: unknown) => {
    const typed = { attributes: { [name]: value }, attributeMeta: { [name]: mark('user') } }
    return thingOp(book, { ...typed, expectedFields: noDetails })
  }
  // The changes arrive in this order. Page 90 comes after page 120 but was reached a minute
  // earlier, so 120 stays. The first authors replace those from the web page, but the second ones
  // conflict with what a person typed, and only they are refused.
  const changes = [
    type('authors', ['Frank Herbert']),
    reach(120, 2),
    type('pageCount', 412),
    reach(90, 1),
    type('authors', ['Herbert']),
  ]
  const outcomes = await anna.outcomes(...changes)
  expect(outcomes).toEqual(['applied', 'applied', 'applied', 'applied', 'entity_changed'])
  const { attributes, state } = anna.rows.find(things, book) ?? {}
  expect(state).toBe('reading')
  // The publisher remains although no device knew of it, because each change only affects the
  // details that it names.
  expect(JSON.parse(attributes ?? '')).toEqual({
    publisher: 'Ace',
    authors: ['Frank Herbert'],
    pageCount: 412,
    progress: { page: 120 },
  })
})

function nested(levels: number): object {
  let details = {}
  // Wraps the object from the inside out, so `nested(2)` gives `{ inside: { inside: {} } }`. The
  // loop itself needs no recursion, however deep the result is.
  for (let level = 0; level < levels; level++) details = { inside: details }
  return details
}
