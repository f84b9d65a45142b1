import { isoNow } from '@fendles/core/dates/rowTime'
import { type FendleId, newId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { fillFendleResponseSchema } from '@fendles/core/wire/fillFendle'
import { changeSetDetailSchema } from '@fendles/core/wire/librarian'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, expect, test, vi } from 'vitest'
import { startTestProvider } from '../../ai/testProvider'
import { openTestAccount } from '../../operations/testAccount'
import { startTestServer, type TestServer } from '../../testServer'

const provider = await startTestProvider()
const withModel = await startTestServer({ ai: provider.settings })
const withoutModel = await startTestServer()
afterAll(async () => {
  await withModel.stop()
  await withoutModel.stop()
  provider.stop()
})

async function openLibrary(server: TestServer) {
  const anna = await openTestAccount(server)
  const garden = await anna.fendle('Garden')
  const soil = await anna.fendle('Soil')
  const noteIds = [
    await anna.note('Soils for roses\nClay and sand', garden),
    await anna.note('Test the soil in March', anna.inboxId),
    await anna.note('Studio meeting\nWho brings the soil for the pots?', garden),
  ]
  await anna.allowAi()
  const post = (path: string, body?: object) => anna.ask(path, { method: 'POST', body })
  return {
    anna,
    soil,
    noteIds,
    post,
    async fill(body: object) {
      return fillFendleResponseSchema.parse(
        await (await post(paths.fendle.fill(soil), body)).json(),
      )
    },
    fendlesOf: anna.fendleNamesOf,
  }
}

test('without a model, finds notes that have the fendle’s name in their first line', async () => {
  const { anna, noteIds, post, fill, fendlesOf } = await openLibrary(withoutModel)
  expect(await fill({ name: 'The and of' })).toMatchObject({ skipped: 'no_fendle_text' })
  const { changeSetId, ...answer } = await fill({ name: 'Soil' })
  expect(answer).toMatchObject({ proposed: true, requests: 0, considered: 3 })
  // Searching again replaces the earlier proposal. A search for another fendle doesn't.
  const { changeSetId: latest } = await fill({ name: 'Soil' })
  await post(paths.fendle.fill(await anna.fendle('Roses')), { name: 'Roses' })
  const earlier = await anna.ask(paths.librarian.changeSet(changeSetId ?? ''))
  const { changeSet } = changeSetDetailSchema.parse(await earlier.json())
  expect(changeSet.status).toBe('dismissed')
  await post(paths.librarian.applyChangeSet(latest ?? ''))
  expect(noteIds.map(fendlesOf)).toEqual([['Garden', 'Soil'], ['Soil'], ['Garden']])
  expect(await fill({ name: 'Soil' })).toMatchObject({ proposed: false, considered: 1 })
})

test.each([
  ['a common word', 'Ideas'],
  ['a number', '2026'],
])('finds notes for a fendle even if its name is only %s', async (_what, name) => {
  const { anna, fill } = await openLibrary(withoutModel)
  await anna.note(`${name} for the cellar`, anna.inboxId)
  expect(await fill({ name })).toMatchObject({ proposed: true, considered: 1 })
})

test('with a model, finds notes for a fendle and writes its description', async () => {
  const { anna, soil, noteIds, post, fill, fendlesOf } = await openLibrary(withModel)
  provider.answer = (material) => {
    const [, studio] = /(n\d)\n\[p0s0\] Studio/.exec(material) ?? []
    return {
      notes: [
        { note: studio, sentence: 'p1s0' },
        { note: 'n9', sentence: null },
      ],
    }
  }
  const { changeSetId, requests } = await fill({ name: 'Soil', description: 'For pots' })
  expect(requests).toBe(1)
  const detail = await anna.ask(paths.librarian.changeSet(changeSetId ?? ''))
  const { actions } = changeSetDetailSchema.parse(await detail.json())
  expect(actions).toMatchObject([{ rationale: 'Who brings the soil for the pots?' }])
  await post(paths.librarian.applyChangeSet(changeSetId ?? ''))
  expect(noteIds.map(fendlesOf)).toEqual([['Garden'], ['Inbox'], ['Garden', 'Soil']])

  const describe = () => post(paths.fendle.describe(soil))
  provider.answer = () => ({ fendles: [{ fendle_path: 'Soil', description: 'Earth for pots.' }] })
  expect((await describe()).status).toBe(200)
  expect(anna.rows.find(fendles, soil)?.description).toBe('Earth for pots.')
  // The person's own edits in the meantime are kept.
  provider.answer = () => {
    anna.rows.update(fendles, soil, { description: 'Mine' })
    return { fendles: [{ fendle_path: 'Soil', description: 'Another.' }] }
  }
  expect((await describe()).status).toBe(409)
  expect(anna.rows.find(fendles, soil)?.description).toBe('Mine')
})

test('drafts a merge of two notes, but refuses a draft that leaves out some of their text or is out of date', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const { anna, noteIds, post } = await openLibrary(withModel)
  const [one, other] = noteIds
  // Waits until the server has compared the new notes, because comparing them later would delete
  // the merge suggestion inserted below.
  const uncompared = withModel.context.db.prepare(
    Sql`SELECT 1 FROM related_changes WHERE account = ?`,
  )
  await expect.poll(() => uncompared.get(anna.userId)).toBe(undefined)
  const id = newId()
  const times = { created_at: 'now', updated_at: 'now' }
  const pair = { primary_item_id: one ?? newId(), candidate_item_id: other ?? newId() }
  anna.rows.insert(merge_suggestions, { id, ...pair, status: 'pending', ...times })
  const draft = async () => (await post(paths.librarian.draftMerge(id))).status
  const drafted = () => anna.rows.find(merge_suggestions, id)?.draft_content

  provider.answer = () => ({ title: 'Soil', content: 'Soils for roses\nTest the soil in March' })
  expect([await draft(), drafted()]).toEqual([502, null])
  const whole = 'Test the soil in March\nSee https://soils.example\nClay and sand'
  // Somebody deletes a line while the model is writing.
  provider.answer = () => {
    const changed = { content: 'See https://soils.example\nClay and sand', updated_at: isoNow() }
    anna.rows.update(notes, pair.primary_item_id, changed)
    return { title: null, content: whole }
  }
  expect([await draft(), drafted()]).toEqual([502, null])
  // The draft’s title is only used if one of the notes has it.
  provider.answer = () => ({ title: 'Visit evil.test', content: whole })
  expect([await draft(), drafted()]).toEqual([200, whole])
  expect(anna.rows.find(merge_suggestions, id)?.draft_title).toBe(null)
  // The person dismisses the suggestion while the model is writing.
  provider.answer = () => {
    anna.rows.update(merge_suggestions, id, { status: 'dismissed' })
    return { title: null, content: `${whole}\nAgain` }
  }
  expect([await draft(), drafted()]).toEqual([502, whole])
})

test.each([
  ['describing a fendle', (id: FendleId) => paths.fendle.describe(id), 501],
  ['finding notes for a fendle', (id: FendleId) => paths.fendle.fill(id), 200],
])('%s requires permission for AI', async (_name, path, status) => {
  const { anna, soil, post } = await openLibrary(withoutModel)
  expect((await post(path(soil), { name: 'Soil' })).status).toBe(status)
  await anna.allowAi('declined')
  expect((await post(path(soil), { name: 'Soil' })).status).toBe(403)
  expect((await post(path(newId()), { name: 'Soil' })).status).toBe(404)
})
