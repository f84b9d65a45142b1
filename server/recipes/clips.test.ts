import { newId } from '@fendles/core/ids/recordId'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { attachments } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import { stepClipSchema } from '@fendles/core/wire/stepClip'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { sessionClient } from '../people/sessionClient'
import { ensureSampleLibrary } from '../sample/sampleLibrary'
import { accountRows } from '../storage/accountRows'
import { startTestServer, type TestServer } from '../testServer'
import { recipeRecords } from './recipeRecords'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer()
}, 120_000)
afterAll(() => server.stop())

test('finds the part of a video that shows a step, but only for the recipe’s owner', async () => {
  const nora = await ensureSampleLibrary(server)
  const session = server.context.sessions.start(nora.userId)
  const { ask } = sessionClient(server, session)
  const rows = accountRows(server.context.db, nora.userId)
  const [cake] = rows.where(things, Sql`kind = 'recipe' AND name LIKE 'Lemon%'`)
  if (!cake) return expect.unreachable()
  const [version] = liveRecordsOf(recipeRecords(rows, cake.id), 'source_revision')
  const pathOf = (stepId: string | null | undefined, versionId = version?.id ?? '') =>
    paths.recipe.clip(cake.id, versionId, stepId ?? '')
  const statusOf = async (answer: Response) => (await answer.json()).status

  const steps = version?.content.steps ?? []
  const answers = await Promise.all(steps.map(async ({ id }) => (await ask(pathOf(id))).json()))
  expect(answers.map(({ status }) => status)).toEqual([
    'no_verified_range',
    'no_verified_range',
    'ready',
    'ready',
    'no_verified_range',
    'no_verified_range',
  ])
  const [pour, fold] = answers.flatMap((answer) => stepClipSchema.safeParse(answer).data ?? [])
  expect([pour?.endSeconds, fold?.startSeconds]).toEqual([6, 6])
  expect(await statusOf(await ask(pathOf(steps[2]?.id, newId())))).toBe('recipe_changed')
  const eva = await server.person('eva')
  expect(await statusOf(await eva.ask(pathOf(steps[2]?.id)))).toBe('not_found')

  const url = new URL(pour?.url ?? '')
  const part = await fetch(url, { headers: { range: 'bytes=4-7' } })
  expect([part.status, await part.text()]).toEqual([206, 'ftyp'])
  // The permission in the address doesn't open the person's other files.
  const [other] = rows.where(attachments, Sql`id <> ?`, pour?.mediaId ?? '')
  const elsewhere = new URL(url)
  elsewhere.pathname = `/files/${other?.id}`
  expect((await fetch(elsewhere)).status).toBe(404)
  server.context.sessions.end(session)
  expect((await fetch(url)).status).toBe(404)
}, 120_000)
