import { expect, test } from 'vitest'
import { sampleId } from '../../server/sample/sampleOperations'
import { keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { chooseInMenu } from './chooseInMenu'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

test('schedules and ticks a task, adds a subtask, and turns the task into a note', async () => {
  const page = await openSample()
  await page.getByRole('tab', { name: 'Tasks' }).tap()
  await page.getByRole('link', { name: /^Water the seedlings/ }).tap()
  const task = page.getByTestId('task-page')
  const undo = page.getByTestId('app-message').getByText('Undo', { exact: true })
  await keepUndoVisible(page)

  const day = task.getByTestId('task-day')
  await day.tap()
  const time = page.getByRole('tab', { name: '7pm' })
  await time.waitFor()
  await page.goBack()
  await time.waitFor({ state: 'detached' })
  await day.tap()
  await time.tap()
  await page.getByRole('radio', { name: '8am' }).tap()
  await page.getByRole('button', { name: 'Done', exact: true }).tap()
  await expect.poll(() => day.textContent()).toBe('DayToday · 8am')
  await undo.tap()
  await expect.poll(() => day.textContent()).toBe('DayToday · 7pm')

  await task.getByRole('checkbox', { name: /^Mark done/ }).tap()
  await page.getByText(/^Done · comes again/).waitFor()
  await undo.tap()
  await task.getByRole('checkbox', { name: /^Mark done/ }).waitFor()

  await task.getByTestId('add-subtask').fill('Fill the cup')
  await page.keyboard.press('Enter')
  // The page doesn't keep a deleted subtask, even if the caret was in its name.
  await task.getByRole('textbox', { name: 'Subtask, Fill the cup' }).tap()
  const cup = await boxAtRest(task.getByRole('link', { name: 'Open Fill the cup' }))
  const phone = await page.context().newCDPSession(page)
  const touchPoints = [{ x: cup.x + cup.width / 2, y: cup.y + cup.height / 2 }]
  await phone.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  await page.getByRole('button', { name: 'Delete', exact: true }).waitFor()
  await phone.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await chooseInMenu(page, 'Delete')
  await task.getByRole('link', { name: 'Open Fill the cup' }).waitFor({ state: 'detached' })
  await task.getByTestId('add-subtask').fill('Fill the can')
  await page.keyboard.press('Enter')
  const line = task.getByRole('textbox', { name: /^Subtask/ })
  await line.tap()
  // Selecting text must not open the row's menu.
  await page.keyboard.press('Control+a')
  await page.keyboard.type('Fill both cans')
  await page.keyboard.press('Enter')
  await task.getByRole('link', { name: 'Open Fill both cans' }).tap()
  const parent = page.getByRole('button', { name: 'Subtask of Water the seedlings, 1 open' })
  await parent.waitFor()

  // A double tap only creates one note and shows no error.
  await page.goBack()
  await page.getByTestId('task-more').last().tap()
  await page.getByRole('button', { name: 'Make it a note' }).dblclick()
  await task.getByRole('button', { name: 'Now a note, Water the seedlings, 0 of 1 done' }).waitFor()
  // Tick the task and wait for the message. By then, the second tap has been handled.
  await task
    .getByRole('checkbox', { name: /^Mark done/ })
    .first()
    .tap()
  await page.getByText(/^Done · comes again/).waitFor()
  expect(await page.evaluate('recordedMessages.join()')).not.toContain(
    'Couldn’t make a note of that task',
  )
})

test('everything below a very long name can be reached', async () => {
  const page = await openSample()
  await page.setViewportSize({ width: 320, height: 568 })
  await visit(page, `/task/${sampleId('task Find the rain trousers')}`)
  await page.getByTestId('task-name').fill('Find the rain trousers. '.repeat(20))
  await page.getByTestId('task-delete').tap({ trial: true })
})
