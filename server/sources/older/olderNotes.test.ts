import { newId } from '@fendles/core/ids/recordId'
import { note_sources } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { type OlderNotesRun, olderNotesRunSchema } from '@fendles/core/wire/olderNotes'
import { paths } from '@fendles/core/wire/paths'
import { afterEach, beforeAll, expect, test } from 'vitest'
import { startTestProvider } from '../../ai/testProvider'
import { startTestSite, type TestSite } from '../../links/testSite'
import { noteOp, openTestAccount, type TestAccount } from '../../operations/testAccount'
import type { Settings } from '../../settings'
import { accountRows } from '../../storage/accountRows'
import { startTestServer, type TestServer } from '../../testServer'

let site: TestSite
let server: TestServer
let anna: TestAccount
beforeAll(async () => {
  site = await startTestSite()
  return site.stop
})
afterEach(() => server.stop())

/** Opens an account with this many imported links. The first two are broken. */
async function open(count: number, settings: Partial<Settings> = {}): Promise<void> {
  server = await startTestServer({ ownSites: [site.origin], ...settings })
  anna = await openTestAccount(server)
  const paragraph = `<p>${'Bread wants time, and a cook who has some. '.repeat(4)}</p>`
  const ops = Array.from({ length: count }, (_, number) => {
    if (number >= 2)
      site.pages.set(`/${number}`, `<title>Loaf ${number}</title>${paragraph.repeat(3)}`)
    return noteOp(newId(), { content: `${site.origin}/${number}`, source: 'import' })
  })
  await anna.push(...ops)
  await anna.allowAi()
}

async function ask(path: string, body?: object): Promise<OlderNotesRun | null> {
  const response = await anna.ask(path, body ? { method: 'POST', body } : {})
  return olderNotesRunSchema.nullable().parse(await response.json())
}
const start = () => ask(paths.me.mediaBackfills, {})
const latest = () => ask(paths.me.latestMediaBackfill)
const answer = (run: OlderNotesRun | null, goAhead: boolean) =>
  ask(paths.me.mediaBackfillAnswer(run?.id ?? ''), { goAhead })
const expectPhase = (phase: string) => expect.poll(latest).toMatchObject({ summary: { phase } })

test('reads a few links, and the rest after the person agrees, even after a restart', async () => {
  await open(12)
  expect(await latest()).toBe(null)
  await start()
  expect((await anna.ask(paths.me.mediaBackfills, { method: 'POST' })).status).toBe(409)
  await expectPhase('awaiting_confirmation')
  const asking = await latest()
  expect(asking?.summary).toMatchObject({
    eligibleAtStart: 12,
    processed: 5,
    spendKnown: true,
    spentUsd: 0,
    estimate: { sampleSize: 5, remaining: 7, projectedRemainingUsd: 0 },
  })
  await server.restart()
  expect(await latest()).toEqual(asking)
  await answer(asking, true)
  await expectPhase('done')
  const done = await latest()
  expect(done?.summary).toMatchObject({ processed: 12, understood: 10, postsGone: 2 })
  const rows = accountRows(server.context.db, anna.userId)
  expect(rows.where(note_sources, Sql`"read_status" = 'read'`)).toHaveLength(10)
  // Everything has been read, so a late answer changes nothing.
  expect(await answer(done, false)).toEqual(done)
  await start()
  await expectPhase('done')
  expect((await latest())?.summary).toMatchObject({ eligibleAtStart: 0, processed: 0 })
})

test('stops if the person declines, and doesn’t start while AI is off', async () => {
  await open(7)
  await start()
  await expectPhase('awaiting_confirmation')
  expect(await answer(await latest(), false)).toMatchObject({
    finishedAt: expect.any(String),
    summary: { phase: 'stopped', stopReason: 'declined', processed: 5 },
  })
  await anna.allowAi('declined')
  const refused = await anna.ask(paths.me.mediaBackfills, { method: 'POST' })
  expect([refused.status, await refused.json()]).toMatchObject([
    403,
    { error: 'ai_consent_required' },
  ])
})

test('estimates the cost if the model has a price', async () => {
  const provider = await startTestProvider()
  provider.answer = () => ({ gist: 'Bread takes time.', key_points: [] })
  provider.settings.model = 'openai/gpt-4.1'
  await open(10, { ai: provider.settings })
  await start()
  await expectPhase('awaiting_confirmation')
  const summary = (await latest())?.summary
  const { sampleCostUsd = 0, projectedRemainingUsd } = summary?.estimate ?? {}
  expect(sampleCostUsd).toBeGreaterThan(0)
  // 1000 input and 100 output tokens for each of the five remaining notes.
  expect(projectedRemainingUsd).toBeCloseTo(5 * 0.0028, 6)
  expect(summary?.spentUsd).toBe(sampleCostUsd)
  provider.stop()
})
