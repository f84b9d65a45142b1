import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { useDevices } from './openDevice'

const { openHome, saveNote } = useDevices()

/** The text of the first row in the order of the HTML, which screen readers follow. */
const firstOf = (rows: Locator) => rows.first().textContent()

test('opens all notes from the home screen, sorts them, and shows new ones from other devices', async () => {
  for (const words of ['Buy seeds', 'Answer Tom', 'Call the plumber']) await saveNote('lena', words)
  const phone = await openHome('lena')
  await phone.getByTestId('see-all-notes').tap()
  const list = phone.getByTestId('all-notes')
  await list.getByText('3 notes', { exact: true }).waitFor()
  const rows = list.locator('[data-testid^="note-row-"]')
  await expect.poll(() => firstOf(rows)).toContain('Call the plumber')

  await phone.getByTestId('list-sort').tap()
  await phone.getByRole('radio', { name: 'Name' }).tap()
  await phone.getByTestId('sort-sheet').getByLabel('Close').tap()
  await list.getByLabel('Sort: Name, changed from default').waitFor()
  await expect.poll(() => firstOf(rows)).toContain('Answer Tom')

  await saveNote('lena', 'A note from elsewhere')
  await list.getByText('4 notes', { exact: true }).waitFor()
  await expect.poll(() => firstOf(rows)).toContain('elsewhere')

  await rows.filter({ hasText: 'elsewhere' }).tap()
  await phone.waitForURL('**/note/*')
  await phone.goBack()
  await rows.first().waitFor()
})
