import { Sql } from '@fendles/core/schema/sql'
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { ensureSampleLibrary } from '../../server/sample/sampleLibrary'
import { keepUndoVisible } from './appMessages'
import { chooseInMenu } from './chooseInMenu'
import { drag } from './drag'
import { useFreshServer } from './freshServer'
import { oneTimeAddress } from './oneTimeAddress'
import { openHomeOf, stopFreePhones } from './sharePhones'

const getServer = useFreshServer()
afterAll(stopFreePhones)

async function openTasks(): Promise<Page> {
  const server = getServer()
  const { id: personId } = await ensureSampleLibrary(server)
  const page = await openHomeOf(oneTimeAddress(server, personId))
  await page.getByRole('tab', { name: 'Tasks' }).tap()
  return page
}

test('updates the note and other devices when a task is ticked, unticked or renamed', async () => {
  const openDevice = async (): Promise<Page> => {
    const page = await openTasks()
    await page.getByRole('tab', { name: 'No date' }).tap()
    await page.getByRole('button', { name: /^Checklist of Market/ }).tap()
    return page
  }
  const [phone, tablet] = [await openDevice(), await openDevice()]
  const untickedLine = { name: 'Mark done, Lemons, 4' }
  const tickedLine = { name: 'Reopen, Lemons, 4' }

  await phone.getByRole('checkbox', untickedLine).tap()
  await tablet.getByRole('checkbox', tickedLine).waitFor()
  await expect.poll(() => noteText()).toContain('- [x] Lemons, 4')

  // Wait until the message has gone, so that its "Undo" isn't confused with the next one.
  await phone.getByTestId('app-message').waitFor({ state: 'detached' })
  await keepUndoVisible(phone)
  await phone.getByRole('checkbox', { name: 'Mark done, Market' }).tap()
  await tablet.getByRole('checkbox', { name: 'Mark done, Market' }).waitFor({ state: 'detached' })
  await expect.poll(() => noteText()).toContain('- [x] Fish for Friday')
  await phone.getByTestId('app-message').getByText('Undo', { exact: true }).tap()
  await tablet.getByRole('checkbox', { name: 'Mark done, Market' }).waitFor()
  await expect.poll(() => noteText()).toContain('- [ ] Fish for Friday')

  // A subtask that is being renamed stays where it is, even if another device deletes it.
  await phone.getByRole('link', { name: /^Market/ }).tap()
  await phone.getByRole('textbox', { name: 'Subtask, Fish for Friday' }).tap()
  await phone.keyboard.press('End')
  await tablet.getByText('Fish for Friday').click({ button: 'right' })
  await chooseInMenu(tablet, 'Delete')
  await tablet.getByRole('button', { name: 'Close menu' }).waitFor({ state: 'detached' })
  // The phone gets this change after the deletion.
  await tablet.getByRole('checkbox', tickedLine).tap()
  await phone.getByTestId('task-page').getByRole('checkbox', untickedLine).waitFor()
  await phone.keyboard.type(' and Sunday')
  await phone.keyboard.press('Enter')
  await tablet.getByText('Fish for Friday and Sunday').waitFor()
})

test('keeps the selected list of tasks after visiting a task’s page or resizing the window', async () => {
  const page = await openTasks()
  await page.getByRole('tab', { name: 'No date' }).tap()
  await page.getByRole('link', { name: /^Oil the garden tools/ }).tap()
  await page.getByTestId('task-page').waitFor()
  // Simulate the last scroll event, which browsers may send only after the lists have been hidden.
  await page.evaluate(() => {
    for (const element of document.querySelectorAll('*')) element.dispatchEvent(new Event('scroll'))
  })
  await page.goBack()
  await page.getByRole('tab', { name: 'No date', selected: true }).waitFor()
  await page.getByRole('link', { name: /^Oil the garden tools/ }).waitFor()
  // A list that was selected by swiping also stays selected when the width of the window changes.
  await drag(page, { from: 640, to: 640, x: 60, toX: 340 })
  await page.getByRole('tab', { name: 'Upcoming', selected: true }).waitFor()
  for (const width of [600, 393]) {
    await page.setViewportSize({ width, height: 852 })
    const pane = page.getByTestId('task-list-upcoming')
    await expect.poll(() => pane.boundingBox()).toMatchObject({ x: 0, width })
  }
})

test('scrolls to a new task far down, and allows adding the next one immediately', async () => {
  const page = await openTasks()
  await page.setViewportSize({ width: 393, height: 568 })
  const list = page.getByTestId('task-list-today')
  await list.getByRole('link', { name: /^Return the library books/ }).waitFor()

  const add = page.getByRole('button', { name: 'Add', exact: true })
  await add.tap()
  await page.getByRole('button', { name: 'New task' }).tap()
  await page.keyboard.type('Lock the shed')
  await page.keyboard.press('Enter')
  const task = list.getByRole('checkbox', { name: 'Mark done, Lock the shed' })
  const isInView = async () => {
    const [row, bar] = [await task.boundingBox(), await add.boundingBox()]
    return row !== null && bar !== null && row.y + row.height <= bar.y
  }
  await expect.poll(isInView).toBe(true)
  await add.tap()
  await page.getByRole('button', { name: 'New task' }).waitFor()
})

function noteText(): string {
  const { db } = getServer().context
  const note = db.prepare(Sql`SELECT content FROM items WHERE title = 'Shopping'`).get()
  return String(note?.content)
}
