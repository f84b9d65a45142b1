import { expect, test } from 'vitest'
import { useSample } from './openSample'

const openSample = useSample()

test('notes are picked in a list, filed and deleted together, and come back', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await page.goto('/notes')

  const list = page.getByTestId('all-notes')
  const rows = list.getByTestId(/^note-row-/)
  const pickThree = async () => {
    await page.getByRole('button', { name: 'More list actions' }).tap()
    await page.getByText('Select items').tap()
    for (const index of [0, 1, 2]) await list.getByRole('checkbox').nth(index).tap()
    await page.getByText('3 SELECTED').waitFor()
  }
  const undo = page.getByText('Undo', { exact: true })
  await rows.first().waitFor()
  const first = await rows.first().getAttribute('data-testid')

  await pickThree()
  await page.getByRole('button', { name: 'Delete notes' }).tap()
  await page.getByRole('button', { name: 'Delete', exact: true }).tap()
  await page.getByText('Deleted 3').waitFor()
  await expect.poll(() => page.getByTestId(first ?? '').count()).toBe(0)
  await undo.tap()
  await page.getByTestId(first ?? '').waitFor()

  await pickThree()
  await page.getByRole('button', { name: 'Add to fendle' }).tap()
  await page.getByRole('checkbox', { name: /^Travel/ }).tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await page.getByText(/^Filed 3 to Travel/).waitFor()
  await undo.tap()
  await page.getByText('Restored 3').waitFor()
})
