/*
 * Follows a note through a failed and a later successful reading. The provider first gets a key
 * that doesn't match, so the job fails and is postponed. Once the key is restored, the retry must
 * find the task without any new change to the note.
 */
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { expect, test, vi } from 'vitest'
import { startTestProvider } from '../ai/testProvider'
import { openTestAccount } from '../operations/testAccount'
import { startTestServer } from '../testServer'

test('a note saved while the AI provider is unavailable is read later', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const provider = await startTestProvider()
  provider.answer = () => ({ things: [], tasks: ['Ask Ida about the boat'] })
  const server = await startTestServer({ ai: provider.settings })
  const anna = await openTestAccount(server)
  await anna.allowAi()
  const { key } = provider.settings
  provider.settings.key = 'another-key'
  await anna.note('Nice day.\nAsk Ida about the boat')
  const triesSql = Sql`SELECT tries FROM jobs WHERE kind = 'read_note'`
  // `tries` only rises when a failed job is postponed, so this proves a failure before the key is
  // restored. The next try follows after 1 second, or 4 after a second failure.
  await expect
    .poll(() => server.context.db.prepare(triesSql).get()?.tries, { timeout: 10_000 })
    .toBeGreaterThan(0)
  provider.settings.key = key
  const tasks = () => anna.rows.where(things, Sql`"kind" = 'task'`).map(({ name }) => name)
  await expect.poll(tasks, { timeout: 10_000 }).toEqual(['Ask Ida about the boat'])
  await server.stop()
  provider.stop()
})
