import { expect, test } from 'vitest'
import { useSample } from './openSample'

const openSample = useSample()

test('a fendle shows all that lies in it, and its tasks are ticked there', async () => {
  const page = await openSample()

  await page.getByRole('link', { name: /^Garden, / }).tap()
  const fendle = page.getByTestId('fendle-page').last()
  await fendle.getByRole('link', { name: /^Window sill, week 3/ }).waitFor()
  await fendle.getByRole('button', { name: /^Tasks, / }).tap()
  const task = fendle.getByRole('checkbox', { name: 'Mark done, Order seed potatoes' })
  await task.tap()
  await task.waitFor({ state: 'detached' })
  await page.getByText('Undo', { exact: true }).tap()
  await task.waitFor()

  await fendle.getByRole('button', { name: /^All, / }).tap()
  await fendle.getByRole('link', { name: /^Seeds, / }).tap()
  await fendle.getByRole('heading', { name: 'Seeds' }).waitFor()
  await expect.poll(() => fendle.getByRole('link', { name: /^Window sill/ }).count()).toBe(0)
  await fendle.getByRole('link', { name: 'Garden' }).tap()
  await fendle.getByRole('heading', { name: 'Garden' }).waitFor()
})
