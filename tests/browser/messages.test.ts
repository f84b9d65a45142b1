import { expect, test } from 'vitest'
import { keepUndoVisible } from './appMessages'
import { openApp } from './openApp'

test('shows “Undo” again when the error that replaced it is swiped away, and undoes only once on a double click', async () => {
  const { page, expectNoErrors } = await openApp('/dev/gallery?page=messages')
  const row = (title: string) => page.getByRole('button', { name: title }).first()
  const message = page.getByTestId('app-message')

  // Stop the clock. On a busy machine, the message could disappear before the failure arrives.
  await page.evaluate(() => {
    const now = Date.now()
    Date.now = () => now
  })
  await keepUndoVisible(page)

  await row('Receipt with Undo').tap()
  await message.getByText('Moved 3 tasks').waitFor()
  await row('Failure').tap()
  await message.getByText('Couldn’t save that note').hover()
  await page.mouse.down()
  await page.mouse.move(200, 0, { steps: 4 })
  await page.mouse.up()

  await message.getByText('Moved 3 tasks').waitFor()
  await message.getByRole('button', { name: 'Undo' }).dblclick()
  await message.waitFor({ state: 'detached' })
  await expect.poll(() => row('Receipt with Undo').textContent()).toContain('1 undone')
  await row('Receipt with Undo').tap()
  await message.getByRole('button', { name: 'Undo' }).waitFor()
  await page.keyboard.press('ControlOrMeta+z')
  await expect.poll(() => row('Receipt with Undo').textContent()).toContain('2 undone')
  expectNoErrors()
})
