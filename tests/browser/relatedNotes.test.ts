import { idFrom, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { merge_suggestions } from '@fendles/core/schema/suggestionTables'
import { paths } from '@fendles/core/wire/paths'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { TEST_BUILD } from '../../scripts/buildWeb'
import { minutesFromNow, noteOp } from '../../server/operations/testAccount'
import { openSharer } from '../../server/sharing/testSharers'
import { startTestServer, type TestServer } from '../../server/testServer'
import { keepUndoVisible } from './appMessages'
import { editorOf, noteTextOf } from './noteEditor'
import { oneTimeAddress } from './oneTimeAddress'
import { openApp } from './openApp'
import { visit } from './visit'

let server: TestServer
beforeAll(async () => {
  server = await startTestServer({ appFolder: TEST_BUILD.folder })
})
afterAll(() => server.stop())

const WORDS = 'The plumber comes on the first floor only before eight.'

test('merges two notes and separates them again', async () => {
  const [anna, elias] = [await openSharer(server, 'anna'), await openSharer(server, 'elias')]
  const body = { thirdPartyAiConsent: 'allowed' }
  await anna.ask(paths.me.person, { method: 'PATCH', body })
  const [kept, merged] = [newId(), newId()]
  await anna.push(
    noteOp(kept, { content: WORDS, source: 'text' }, { clientUpdatedAt: minutesFromNow(-9) }),
    noteOp(merged, { content: WORDS, source: 'text' }),
  )
  await anna.share({ kind: 'note', id: kept }, elias, 'reader')
  await elias.answer()
  await anna.ask(paths.note.refreshRelated(merged), { method: 'POST' })
  const notesLeft = () =>
    [kept, merged].filter((id) => anna.rows.find(notes, id)?.deleted_at === null)

  const personId = server.context.people.ownerOf(anna.userId)?.id ?? idFrom('')
  const { page } = await openApp(oneTimeAddress(server, personId), { baseURL: server.url })
  await page.getByTestId('recent-notes').waitFor()
  await visit(page, `/note/${merged}`)
  await keepUndoVisible(page)
  await page.getByRole('button', { name: 'Open the cards' }).tap()
  await page.getByRole('button', { name: `Merge: ${WORDS}` }).tap()
  await page
    .getByText(/This note is deleted. elias\S* will see the words and files of both/)
    .waitFor()
  // Uses the keyboard, because a quick second tap would count as a double tap.
  await page.getByRole('button', { name: 'Merge', exact: true }).press('Enter')

  await page.waitForURL(`**/note/${kept}`)
  await expect.poll(notesLeft).toEqual([kept])
  await page.getByRole('button', { name: 'Undo' }).tap()
  await expect.poll(notesLeft).toEqual([kept, merged])
  await page.getByRole('button', { name: `Merge: ${WORDS}` }).waitFor()

  // The restored note must open normally, although the app had stored that it was merged.
  await visit(page, `/note/${merged}`)
  await page.getByRole('button', { name: 'Open the cards' }).tap()
  await page.getByRole('button', { name: `Merge: ${WORDS}` }).waitFor()
  expect(page.url()).toContain(merged)

  // If another device merges the note while somebody writes in it, what they write brings it back.
  await noteTextOf(page).press('ControlOrMeta+End')
  await page.keyboard.type(' Or')
  const [merge] = anna.rows.where(merge_suggestions, Sql`"status" = 'pending'`)
  const payload = { status: 'accepted' }
  await anna.push({ entity: 'merge_decision', entityId: merge?.id ?? '', payload })
  await editorOf(page)
    .getByText(/deleted/)
    .or(page.getByTestId('note-band'))
    .waitFor()
  await page.keyboard.type(' later.')
  await expect.poll(notesLeft).toEqual([kept, merged])
  expect(page.url()).toContain(merged)
})
