import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { agentRunSchema } from '@fendles/core/wire/agentRuns'
import {
  activityResponseSchema,
  applyChangeSetResponseSchema,
  changeSetDetailSchema,
  changeSetsResponseSchema,
  undoChangeSetResponseSchema,
} from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { fendleOp, noteOp, openTestAccount } from '../../operations/testAccount'
import { startTestServer } from '../../testServer'
import { startRun } from '../runs/agentRuns'
import type { ProposedAct } from './proposedAct'

const server = await startTestServer()
const { librarian: at } = paths

async function openInbox(noteCount: number) {
  const anna = await openTestAccount(server)
  const garden = await anna.fendle('Garden')
  const noteIds: NoteId[] = []
  for (let index = 0; index < noteCount; index++) {
    noteIds.push(await anna.note(`Seed ${index}`, anna.inboxId))
  }
  const moves = noteIds.map(
    (itemId): ProposedAct => ({ opType: 'move_item', payload: { itemId, categoryIds: [garden] } }),
  )
  const account = anna.userId
  const post = async (path: string, body?: object) => {
    const answer = await anna.ask(path, { method: 'POST', body })
    return { status: answer.status, body: await answer.json() }
  }
  return {
    anna,
    account,
    garden,
    noteIds,
    moves,
    post,
    get: async (path: string) => (await anna.ask(path)).json(),
    async propose(acts: ProposedAct[], source: 'librarian' | 'rebuild' = 'librarian') {
      const proposal = { account, source, title: 'Last night', acts } as const
      return (await server.context.librarian.proposeActs(proposal)) ?? ''
    },
    fendlesOf: anna.fendleNamesOf,
  }
}

test('applies and undoes a change set', async () => {
  const { garden, noteIds, moves, get, post, propose, fendlesOf } = await openInbox(3)
  const id = await propose(moves)
  const waiting = { id, source: 'librarian', title: 'Last night', actionCount: 3 }
  const sets = async () => changeSetsResponseSchema.parse(await get(at.changeSets)).changeSets
  expect(await sets()).toEqual([{ ...waiting, openActionCount: 3 }])
  const { actions } = changeSetDetailSchema.parse(await get(at.changeSet(id)))
  expect(actions[0]).toMatchObject({
    summary: 'Move “Seed 0” to Garden',
    facts: { name: 'Seed 0', from: [{ name: 'Inbox' }], to: [{ path: 'Garden' }] },
    targetCategoryId: garden,
  })
  const [first = '', second = '', third = ''] = actions.map((act) => act.id)

  const skipped = await post(at.dismissChangeSet(id), { actionIds: [first, second] })
  expect(skipped.body.actions.map(({ status }: { status: string }) => status)).toEqual([
    'dismissed',
    'dismissed',
    'proposed',
  ])
  await post(at.reopenChangeSet(id), { actionIds: [second] })
  const applied = applyChangeSetResponseSchema.parse((await post(at.applyChangeSet(id), {})).body)
  expect(applied).toMatchObject({ status: 'settled', appliedCount: 2, failed: [] })
  expect(noteIds.map(fendlesOf)).toEqual([['Inbox'], ['Garden'], ['Garden']])
  expect(await sets()).toEqual([])

  const activity = activityResponseSchema.parse(await get(at.activity))
  expect(activity).toMatchObject({ hasMore: false, entries: [{ id: third }, { id: second }] })
  expect(activity.entries[0]).toMatchObject({
    summary: 'Moved “Seed 2” to Garden',
    status: 'applied',
  })
  expect((await post(at.undoAction(third))).status).toBe(200)
  expect((await post(at.undoAction(third))).status).toBe(409)
  expect((await post(at.undoAction(newId()))).status).toBe(404)
  const undone = undoChangeSetResponseSchema.parse((await post(at.undoChangeSet(id))).body)
  expect(undone).toEqual({ status: 'succeeded', undoneCount: 1, failed: [], partly: [] })
  expect(noteIds.map(fendlesOf)).toEqual([['Inbox'], ['Inbox'], ['Inbox']])
  // Neither skipped nor undone acts are proposed again.
  expect(await propose(moves)).toBe('')
})

test('skipping a suggestion in an outdated change set also skips it in the new one', async () => {
  const { account, moves, get, post, propose } = await openInbox(2)
  const [earlier, later] = [await propose(moves), await propose(moves)]
  const actsOf = async (id: string) =>
    changeSetDetailSchema.parse(await get(at.changeSet(id))).actions
  const actIds = (await actsOf(earlier)).map(({ id }) => id)
  await server.context.librarian.withdrawActs({ account, actIds })
  const statuses = async () => (await actsOf(later)).map(({ status }) => status)

  const first = { actionIds: actIds.slice(0, 1) }
  await post(at.dismissChangeSet(earlier), first)
  expect(await statuses()).toEqual(['dismissed', 'proposed'])
  await post(at.reopenChangeSet(earlier), first)
  expect(await statuses()).toEqual(['proposed', 'proposed'])
})

test('says why an act can’t be undone after the person has made changes', async () => {
  const { anna, moves, noteIds, post, get, propose, fendlesOf } = await openInbox(1)
  const id = await propose(moves)
  await post(at.applyChangeSet(id), {})
  const kitchen = newId()
  const [entityId = ''] = noteIds
  await anna.push(fendleOp(kitchen, { name: 'Kitchen' }), {
    entity: 'item_category',
    entityId,
    payload: { categoryId: kitchen },
  })
  const [act] = changeSetDetailSchema.parse(await get(at.changeSet(id))).actions
  expect(await post(at.undoAction(act?.id ?? ''))).toEqual({
    status: 422,
    body: { error: 'changed_since', message: 'This note has been moved in the meantime.' },
  })
  expect(noteIds.flatMap(fendlesOf).sort()).toEqual(['Garden', 'Kitchen'])
})

test('hides change sets from other people', async () => {
  const { moves, propose } = await openInbox(1)
  const id = await propose(moves)
  const bert = await openTestAccount(server)
  for (const path of [at.applyChangeSet(id), at.undoChangeSet(id), at.dismissChangeSet(id)]) {
    expect((await bert.ask(path, { method: 'POST', body: {} })).status).toBe(404)
  }
  expect((await bert.ask(at.changeSet(id))).status).toBe(404)
})

test.each([
  ['a large change set', 'librarian', 600],
  ['a new set of fendles, however small,', 'rebuild', 0],
] as const)('applies and undoes %s in the background', async (_name, source, more) => {
  const { anna, noteIds, get, post, propose } = await openInbox(2)
  const now = new Date().toISOString()
  const many = Array.from({ length: more }, () => newId())
  for (const id of many) {
    const row = {
      id,
      user_id: anna.userId,
      content: 'Seed',
      source: 'text',
      client_updated_at: now,
    }
    anna.rows.insert(notes, { ...row, created_at: now, updated_at: now })
  }
  const earth = { fendleKey: newId(), name: 'Earth', description: null }
  const itemIds = [...noteIds, ...many]
  const payload = { ...earth, itemIds, unfileFromOthers: true }
  const id = await propose([{ opType: 'file_cluster', payload }], source)
  const onEarth = () =>
    anna.rows.where(noteFilings, Sql`"category_id" = ? AND "deleted_at" IS NULL`, earth.fendleKey)

  for (const [path, kind, left] of [
    [at.applyChangeSet(id), 'change_set_apply', itemIds.length],
    [at.undoChangeSet(id), 'change_set_undo', 0],
  ] as const) {
    const { status, runId } = (await post(path)).body
    expect(status).toBe('running')
    const run = async () => agentRunSchema.parse(await get(at.run(runId)))
    await expect.poll(run).toMatchObject({ kind, status: 'succeeded', summary: { total: 1 } })
    expect(onEarth()).toHaveLength(left)
  }
  expect(anna.rows.find(fendles, earth.fendleKey)?.deleted_at).not.toBe(null)
})

test('doesn’t ask again about accepted acts that haven’t been applied yet', async () => {
  const { anna, moves, get, propose } = await openInbox(2)
  const changeSetId = await propose(moves)
  const detail = async () => changeSetDetailSchema.parse(await get(at.changeSet(changeSetId)))
  const [first] = (await detail()).actions
  const task = { does: 'apply', changeSetId, actIds: [first?.id] }
  startRun(anna.rows, { kind: 'change_set_apply', trigger: 'person', summary: {}, task })
  expect((await detail()).changeSet.accepted).toEqual([first?.id])
  const { changeSets } = changeSetsResponseSchema.parse(await get(at.changeSets))
  expect(changeSets).toMatchObject([{ actionCount: 2, openActionCount: 1 }])
})

test('the Librarian needs approval to move notes that the person has filed or put back, and to put notes on a shared fendle', async () => {
  const { anna, account, garden, noteIds, moves, get, propose, fendlesOf } = await openInbox(3)
  const { librarian } = server.context
  const [free, putBack, chosen] = noteIds
  const kitchen = newId()
  await anna.push(fendleOp(kitchen, { name: 'Kitchen' }), {
    entity: 'item_category',
    entityId: chosen ?? '',
    payload: { categoryId: kitchen },
  })
  async function actIdsOf(acts: ProposedAct[], source: 'librarian' | 'rebuild' = 'librarian') {
    const id = await propose(acts, source)
    const { actions } = changeSetDetailSchema.parse(await get(at.changeSet(id)))
    return actions.map((act) => act.id)
  }
  const earlier = await actIdsOf(moves.slice(1, 2))
  await librarian.applyActs({ account, actIds: earlier, by: 'librarian' })
  await librarian.undoActs({ account, actIds: earlier })

  const actIds = await actIdsOf(moves, 'rebuild')
  const { count, failed } = await librarian.applyActs({ account, actIds, by: 'librarian' })
  expect([count, failed.length]).toEqual([1, 2])
  expect([free, putBack, chosen].map((id) => id && fendlesOf(id).sort())).toEqual([
    ['Garden'],
    ['Inbox'],
    ['Kitchen'],
  ])
  // The other two moves stay suggestions.
  const { changeSets } = changeSetsResponseSchema.parse(await get(at.changeSets))
  expect(changeSets).toMatchObject([{ actionCount: 3, openActionCount: 2 }])

  await librarian.undoActs({ account, actIds })
  const invitation = { email: 'ben@example.test', role: 'reader' }
  await anna.ask(paths.sharing.shares('fendle', garden), { method: 'POST', body: invitation })
  const late = newId()
  await anna.push(noteOp(late, { content: 'Seed', source: 'text' }), {
    entity: 'item_category',
    entityId: late,
    payload: { categoryId: anna.inboxId },
  })
  const toShared = { itemId: late, categoryIds: [garden] }
  const shared = await actIdsOf([{ opType: 'move_item', payload: toShared }])
  const asked = await librarian.applyActs({ account, actIds: shared, by: 'librarian' })
  expect(asked).toMatchObject({ count: 0, failed: [{ message: 'This note needs your approval.' }] })
})

test('undoes the automatic filing of a new note', async () => {
  const { anna, garden, get, post, fendlesOf } = await openInbox(0)
  await anna.allowAi()
  const textNote = (id: string, content: string) => noteOp(id, { content, source: 'text' })
  for (let index = 0; index < 4; index++) {
    const id = newId()
    await anna.push(textNote(id, `Compost and tomato seedlings ${index}`), {
      entity: 'item_category',
      entityId: id,
      payload: { categoryId: garden },
    })
  }
  const id = newId()
  await anna.push(textNote(id, 'Garden: compost for the tomato seedlings'))
  await expect.poll(() => fendlesOf(id)).toEqual(['Garden'])
  const { entries } = activityResponseSchema.parse(await get(at.activity))
  expect(entries).toMatchObject([{ opType: 'move_item', madeBy: 'filing', changeSetId: null }])
  expect((await post(at.undoAction(entries[0]?.id ?? ''))).status).toBe(200)
  expect(fendlesOf(id)).toEqual(['Inbox'])
})
