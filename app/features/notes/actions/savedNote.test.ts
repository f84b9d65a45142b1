import { connectPhoneClient } from '@fendles/app/base/library/phoneClient'
import { addRows, noteRow } from '@fendles/client/database/testRows'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { backlinksRead, backlinksTo } from '@fendles/client/reads/backlinks'
import { readOnce } from '@fendles/client/reads/makeRead'
import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { prepareSavedNote, type ServerWork } from './prepareSavedNote'
import { printableNote } from './printableNote'

let client: LibraryClient

beforeEach(async () => {
  client = await openTestClient()
  connectPhoneClient(client)
})
afterEach(async () => {
  connectPhoneClient(null)
  await client.close()
})

test('prepares a note’s latest text offline, but not for work on the server', async () => {
  await addRows(client.db, notes, [noteRow({ id: 'a', title: 'Trip', content: 'Pa' })])
  const flush = async () => {
    await client.db.execute(Sql`UPDATE items SET content = 'Pack'`)
  }
  const prepare = (serverWork: ServerWork | null) =>
    prepareSavedNote(client, { noteId: idFrom('a'), flush, serverWork })
  expect(await prepare(null)).toMatchObject({ title: 'Trip', content: 'Pack' })
  await expect(prepare('reading the recipe')).rejects.toThrow('This action needs a connection')
})

test('does nothing after the person has signed out', async () => {
  const flush = async () => connectPhoneClient(null)
  const preparing = prepareSavedNote(client, { noteId: idFrom('a'), flush, serverWork: null })
  await expect(preparing).rejects.toThrow('The account changed')
})

test('finds the other notes that link to a note, but not those that show its address as code', async () => {
  await addRows(client.db, notes, [
    noteRow({ id: 'rome', content: '[itself](fendles://note/rome)' }),
    noteRow({ id: 'trip', content: '- See **[Rome](fendles://note/rome)**' }),
    noteRow({ id: 'code', content: '`[Rome](fendles://note/rome)`' }),
    noteRow({ id: 'other', content: '[Rome 2](fendles://note/rome2)' }),
  ])
  const found = await readOnce(client.db, backlinksRead(idFrom('rome')))
  expect(backlinksTo(idFrom('rome'), found).map(({ id }) => id)).toEqual(['trip'])
})

test('prints a note as it looks on its page, without running any scripts', () => {
  const text = `- [ ] **Tent**\n\n<script>alert(1)</script> <svg onload="x"> [a](javascript:x) 'b'`
  const page = printableNote('<b>Trip</b>', text)
  expect(page).toContain('<h1>&lt;b&gt;Trip&lt;/b&gt;</h1>')
  expect(page).toContain('☐ <strong>Tent</strong>')
  expect(page).toContain('&lt;script&gt;alert(1)&lt;/script&gt; &lt;svg onload=&quot;x&quot;&gt;')
  expect(page).not.toMatch(/<script|<svg|href="javascript/)
  expect(printableNote('', '')).toContain('<title>Untitled note</title>')
})
