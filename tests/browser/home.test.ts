import { newId } from '@fendles/core/ids/recordId'
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { noteOp } from '../../server/operations/testAccount'
import { keepUndoVisible } from './appMessages'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'

const { openHome, otherDevice, saveNote } = useDevices()

test('shows a new person’s first note before there is any fendle', async () => {
  const page = await openHome('lou')
  await page.getByTestId('no-recent-notes').getByRole('button', { name: 'New note' }).tap()
  await page.waitForURL('**/capture')
  await page.goBack()
  await saveNote('lou', 'Call the plumber')
  await page.getByText('NOT ON A FENDLE YET').waitFor()
  await page.getByTestId('loose-notes').getByText('Call the plumber').waitFor()
  await page.getByRole('button', { name: 'New fendle' }).waitFor()
})

test('shows a note that another device has saved, opens it with the keyboard, and opens the settings from the avatar', async () => {
  const page = await openHome('nora')
  await page.getByText('Nothing saved yet').waitFor()

  await saveNote('nora', 'Call the plumber')
  await page.getByTestId('recent-notes').getByText('Call the plumber').waitFor()
  await page.getByTestId('recent-notes').getByText('Today').waitFor()
  await page.getByRole('link', { name: /^Call the plumber/ }).press('Enter')
  await page.waitForURL('**/note/*')
  await page.goBack()

  await page.getByLabel('Open settings and profile').tap()
  await page.getByText(/^nora.*@example\.test$/).waitFor()
  await page.waitForURL('**/settings')
})

test('removes tasks that were found in a saved note, and restores them', async () => {
  const page = await openHome('eva', 'allowed')
  await keepUndoVisible(page)
  await page.getByRole('button', { name: 'New note' }).tap()
  await noteTextOf(page).focus()
  await page.keyboard.type('The flat\ntodo call the plumber\ntodo pay the rent')
  await page.getByRole('button', { name: 'Save' }).tap()
  await page.waitForURL('**/note/*')
  await page.getByRole('button', { name: 'Back' }).tap()
  const found = page.getByText('2 tasks found in The flat')
  await found.waitFor()
  await page.getByRole('button', { name: 'Remove' }).tap()
  await found.waitFor({ state: 'detached' })
  const message = page.getByRole('alert').filter({ hasText: 'Removed' })
  await message.getByRole('button', { name: 'Undo' }).tap()
  await found.waitFor()
})

/** The person leaves the app and comes back. */
const leaveAndReturn = (page: Page) =>
  page.evaluate(() => {
    for (const value of ['hidden', 'visible']) {
      Object.defineProperty(document, 'visibilityState', { configurable: true, value })
      document.dispatchEvent(new Event('visibilitychange'))
    }
  })

test('keeps the list of what was filed closed once everything in it is undone', async () => {
  const person = await otherDevice('ute')
  const file = async (content: string, fendleName: string) => {
    const categoryId = await person.fendle(fendleName)
    const id = newId()
    const payload = { categoryId, assignedBy: 'llm' }
    await person.push(noteOp(id, { content, source: 'text' }), {
      entity: 'item_category',
      entityId: id,
      payload,
    })
  }
  await file('Sow the beans', 'Garden')
  await file('Bake the bread', 'Kitchen')
  const page = await openHome('ute')
  await page.getByRole('button', { name: 'What changed' }).tap()
  const list = page.getByTestId('receipts-sheet')
  for (const receipt of ['Kitchen', 'Garden']) {
    const row = list.getByText(new RegExp(`^${receipt}`))
    await list.getByRole('button', { name: 'Undo' }).first().tap()
    await row.waitFor({ state: 'detached' })
  }
  await file('Mend the lamp', 'Attic')
  await page.getByTestId('recent-notes').getByText('Mend the lamp').waitFor()
  await leaveAndReturn(page)
  await page.getByTestId('receipt-title').getByRole('button', { name: 'Undo' }).tap()
  await page.getByText('Attic · filed Mend the lamp').waitFor({ state: 'detached' })
})
