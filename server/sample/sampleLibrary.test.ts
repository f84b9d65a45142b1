import { dayKeyInZone, getDeviceTimezone } from '@fendles/core/dates/zones'
import { notes } from '@fendles/core/schema/notes'
import { attachments, note_sources } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { dayRelation } from '@fendles/core/tasks/livedDay'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { paths } from '@fendles/core/wire/paths'
import { expect, test } from 'vitest'
import { sessionClient } from '../people/sessionClient'
import { accountRows } from '../storage/accountRows'
import { startTestServer } from '../testServer'
import { makeSampleLibrary } from './sampleLibrary'

test('the sample library is full, and later starts leave it as the person made it', async () => {
  const server = await startTestServer({ sample: true })
  const now = new Date()
  const { userId } = await makeSampleLibrary(server, now)
  const rows = accountRows(server.context.db, userId)
  const stored = () => [notes, things, attachments].flatMap((table) => rows.where(table, 'TRUE'))

  // The library has links, which the server reads by itself.
  const unread = `SELECT count(*) AS count FROM note_documents WHERE reading_behind_since IS NOT NULL
    UNION ALL SELECT count(*) FROM jobs WHERE kind <> 'read_file'`
  await expect
    .poll(() => server.context.db.prepare(unread).all())
    .toEqual([{ count: 0 }, { count: 0 }])
  const unreadable = rows.where(note_sources, `"read_status" = 'failed'`)
  expect(unreadable.map(({ url }) => url)).toEqual([expect.stringMatching(/old-orchard-names/)])
  // What the pages are about was in the library before they were read. Only one café has a sister.
  const saved = rows.where(things, `"kind" NOT IN ('task', 'event')`)
  const names = saved.map(({ kind, name }) => `${kind} ${name}`)
  const twice = names.filter((name, index) => names.indexOf(name) !== index)
  expect(twice).toEqual(['place Kafé Norrsken'])

  expect(rows.where(notes, 'TRUE').length).toBeGreaterThanOrEqual(100)
  expect(rows.where(attachments, 'TRUE').length).toBeGreaterThan(10)
  const bands = rows
    .where(things, `"kind" = 'task' AND "state" = 'open'`)
    .map(({ due_on: key }) =>
      key ? dayRelation({ key }, dayKeyInZone(now, getDeviceTimezone())) : 'undated',
    )
  expect(new Set(bands)).toEqual(new Set(['overdue', 'today', 'upcoming', 'undated']))
  for (const [kind, { states }] of Object.entries(thingKinds)) {
    const found = rows.where(things, '"kind" = ?', kind).map(({ state }) => state)
    expect(found, kind).toEqual(expect.arrayContaining(Object.keys(states)))
  }

  const { ask } = sessionClient(server, server.context.sessions.start(userId))
  await ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'declined' } })
  const before = stored()
  await makeSampleLibrary(server, new Date(now.getTime() + 24 * 3600_000))
  expect(stored()).toEqual(before)
  expect((await (await ask(paths.me.person)).json()).thirdPartyAiConsent).toBe('declined')
  await server.stop()
})
