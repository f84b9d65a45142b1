import { api } from '@fendles/app/base/api/api'
import { connectPhoneClient } from '@fendles/app/base/library/phoneClient'
import { addRows, noteRow } from '@fendles/client/database/testRows'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { openTestClient } from '@fendles/client/library/testClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { backlinksRead, backlinksTo } from '@fendles/client/reads/notes/backlinks'
import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { duplicateSavedNote } from './duplicateSavedNote'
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

test('reads a note’s latest text offline, but refuses actions that need the server', async () => {
  await addRows(client.db, notes, [noteRow({ id: 'a', title: 'Trip', content: 'Pa' })])
  const flush = async () => {
    await client.db.execute(Sql`UPDATE items SET content = 'Pack'`)
  }
  const prepare = (serverWork: ServerWork | null) =>
    prepareSavedNote(client, { noteId: idFrom('a'), flush, serverWork })
  expect(await prepare(null)).toMatchObject({ title: 'Trip', content: 'Pack' })
  await expect(prepare('reading the recipe')).rejects.toThrow('This action needs a connection')
})

test('stops an action on a note if the person signs out meanwhile', async () => {
  const flush = async () => connectPhoneClient(null)
  const preparing = prepareSavedNote(client, { noteId: idFrom('a'), flush, serverWork: null })
  await expect(preparing).rejects.toThrow('The account changed')
})

test('asks for the same copy again if the answer was lost, but for a new one if the note was edited', async () => {
  const duplicate = vi.spyOn(api, 'duplicateNote').mockRejectedValue(new Error('Lost'))
  for (const content of ['Pack', 'Pack', 'Pack socks']) {
    const copying = duplicateSavedNote(client, idFrom('a'), { title: 'Trip', content })
    await expect(copying).rejects.toThrow('Lost')
  }
  const [first, retry, edited] = duplicate.mock.calls.map(([, { id }]) => id)
  expect(retry).toBe(first)
  expect(edited).not.toBe(first)
  duplicate.mockRestore()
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
