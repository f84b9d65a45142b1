import { newId } from '@fendles/core/ids/recordId'
import { pushRequestSchema } from '@fendles/core/wire/push'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { fendleOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { editorOf, expectNoteFocused, titleOf } from './noteEditor'
import { makeNote, noteOf, useDevices } from './openDevice'
import { visit } from './visit'

const { openWritesPage, openHome, otherDevice, saveNote } = useDevices()

async function refuseChanges(page: Page, message: string): Promise<() => Promise<void>> {
  const push = '**/v1/sync/push'
  await page.route(push, (route) => {
    const { ops } = pushRequestSchema.parse(route.request().postDataJSON())
    const refusal = { result: 'error', code: 'not_allowed', message }
    // Accepts changes to fendles, because the app gives new fendles a colour at an unpredictable time.
    const answer = (entity: string) => (entity === 'category' ? { result: 'applied' } : refusal)
    const results = ops.map(({ opId, entity }) => ({ opId, ...answer(entity) }))
    return route.fulfill({ json: { results } })
  })
  return () => page.unroute(push)
}

test('undoes a refused change, and keeps a refused new note until it is sent', async () => {
  const page = await openWritesPage('cleo')
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const sent = page.waitForResponse('**/v1/sync/push')
  await makeNote(page, 'Milk')
  await sent
  const acceptChanges = await refuseChanges(page, 'Your library is full.')
  await keepUndoVisible(page)

  await noteOf(page, 'Milk').getByText('Pin', { exact: true }).tap()
  await expectMessage(page, 'Couldn’t save a change to “Milk”')
  await noteOf(page, 'Milk').getByText('Pin', { exact: true }).waitFor()

  await makeNote(page, 'Soup')
  // The first message is still visible, so the second one replaces it and counts both changes.
  await expectMessage(page, 'Couldn’t save 2 changes')
  await button('See why').tap()
  await page.getByText('Your library is full. The server’s version is back.').first().waitFor()
  await button('Dismiss').tap()
  await button('Dismiss').waitFor({ state: 'detached' })

  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await button('Copy words').tap()
  await expectMessage(page, 'Copied')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('Soup')

  await button('Try again').tap()
  await expectMessage(page, 'Couldn’t send that note')
  await page.getByText('Your library is full.', { exact: true }).waitFor()
  await acceptChanges()
  await button('Try again').tap()
  await button('Try again').waitFor({ state: 'detached' })
  await page.getByText('Every change on this device has reached the server.').waitFor()
})

test('sends a refused new note again when the person has changed it', async () => {
  const page = await openHome('emil')
  const acceptChanges = await refuseChanges(page, 'This title is too long.')
  await page.getByRole('button', { name: 'Add', exact: true }).tap()
  await page.getByTestId('capture-unfurl-note').tap()
  await expectNoteFocused(page)
  await page.keyboard.type('Soup')
  await page.getByTestId('composer-send').tap()
  const card = page.getByTestId('recent-notes')
  await card.getByText('Couldn’t send', { exact: true }).waitFor()
  await acceptChanges()

  await card.getByText('Soup', { exact: true }).tap()
  await titleOf(page).fill('Monday')
  await page.getByRole('button', { name: 'Back', exact: true }).tap()
  await card.getByText('Monday', { exact: true }).waitFor()
  await card.getByText('Couldn’t send', { exact: true }).waitFor({ state: 'detached' })
})

test('says which fendle a note is on if the server refuses to move it', async () => {
  const person = await otherDevice('ravi')
  await person.push(fendleOp(newId(), { name: 'Garden' }))
  const noteId = await saveNote('ravi', 'Soup')
  const page = await openHome('ravi', 'allowed')
  await visit(page, `/note/${noteId}`)
  const tagOf = (label: RegExp) =>
    editorOf(page).getByRole('group', { name: 'Fendles' }).getByRole('button', { name: label })
  await tagOf(/^Inbox/).waitFor()
  await refuseChanges(page, 'Your library is full.')
  await tagOf(/^Add to a fendle/).tap()
  await page.getByText('Garden', { exact: true }).last().tap()
  await page.getByRole('button', { name: 'Done', exact: true }).last().tap()
  await expectMessage(page, 'Couldn’t move “Soup” · still on Inbox')
  await tagOf(/^Couldn’t move/).tap()
  await page.getByText('The note is on Inbox.').waitFor()
})
