import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { SEPARATE_EDITOR } from '../../scripts/chromium'
import { expectMessage } from './appMessages'
import { editorOf, expectNoteFocused, noteTextOf, pressEscape } from './noteEditor'
import { openApp } from './openApp'
import { useDevices } from './openDevice'
import { untilNotStored, untilStored } from './storedState'

const { openHome, saveNote, signInAddress } = useDevices()

async function add(device: Page, what: 'note' | 'task'): Promise<void> {
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByTestId(`capture-unfurl-${what}`).tap()
}

test('keeps an unsaved new task when its input box or the app is closed', async () => {
  const device = await openHome('nora')
  const field = device.getByRole('textbox', { name: 'New task' })
  const closeBox = async () => {
    await device.getByTestId('box-dim').tap({ position: { x: 20, y: 60 } })
    await expectMessage(device, 'Kept as a draft')
    await field.waitFor({ state: 'detached' })
  }
  await add(device, 'task')
  await device.keyboard.type('Call Ana')
  await closeBox()
  await add(device, 'task')
  await device.keyboard.type(' friday')
  await device.getByRole('button', { name: 'Remove the day' }).tap()
  await closeBox()
  await untilStored(device, /Call Ana friday.*"dropped":\["friday"/)
  await device.reload()

  await add(device, 'task')
  await expect.poll(() => field.inputValue()).toBe('Call Ana friday')
  expect(await device.getByTestId('day-chip').count()).toBe(0)
  await device.keyboard.type(' today')
  await device.getByTestId('task-send').tap()
  // The task isn't saved yet, but is no longer a draft either.
  await device.reload()
  await device.getByRole('checkbox', { name: /Call Ana friday today/ }).waitFor()
  await untilNotStored(device, /phone-new-note:task|unfinished-edit:/)
  await add(device, 'task')
  expect(await field.inputValue()).toBe('')
})

test('keeps the repeat chosen for a new note when the app reloads, and the note’s text when the editor reloads', async () => {
  const device = await openHome('ines')
  await add(device, 'note')
  await expectNoteFocused(device)
  await device.keyboard.type('Water the plants tomorrow')
  await device.getByRole('button', { name: /^Make it a task for/ }).tap()
  await device.getByRole('button', { name: 'Choose a repeat' }).tap()
  await device.getByRole('radio', { name: 'Every week', exact: true }).tap()
  await expectNoteFocused(device)
  await pressEscape(device)
  await expectMessage(device, 'Kept as a draft')
  await untilStored(device, /Water the plants tomorrow.*"repeat":"/)
  await device.reload()

  await add(device, 'note')
  await device.getByRole('button', { name: /^Stop repeating/ }).waitFor()
  const editorFrame = device.frames().find((frame) => frame.url().startsWith('blob:'))
  await editorFrame?.evaluate(() => location.reload()).catch(() => {})
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Water the plants tomorrow')
  await noteTextOf(device).focus()
  await device.keyboard.press('ControlOrMeta+End')
  await device.keyboard.type(' early')
  await device.getByRole('button', { name: 'Save the note' }).tap()
  await device.getByRole('tab', { name: 'Tasks' }).tap()
  await device.getByRole('tab', { name: 'Upcoming' }).tap()
  await device
    .getByRole('link', { name: /^Water the plants tomorrow early/ })
    .first()
    .waitFor()
})

test('saves the edited names of a task and its subtasks when the page is closed or reloaded', async () => {
  const device = await openHome('emil')
  await device.getByRole('tab', { name: 'Tasks' }).tap()
  await add(device, 'task')
  await device.keyboard.type('Pack')
  await device.keyboard.press('Enter')
  await device.getByRole('link', { name: /^Pack/ }).tap()
  const task = device.getByTestId('task-page')
  await task.getByTestId('add-subtask').fill('Socks')
  await device.goBack()
  await device.getByRole('link', { name: /^Pack/ }).tap()
  const line = task.getByRole('textbox', { name: /^Subtask/ })
  await expect.poll(() => line.inputValue()).toBe('Socks')

  await line.fill('Warm socks')
  await task.getByTestId('task-name').fill('Pack the bag')
  await task.getByTestId('add-subtask').focus()
  for (const key of ['T', 'e', 'a', 'Enter', 'M', 'a', 'p', 'Enter', 'C', 'u', 'p'])
    await device.keyboard.press(key)
  await device.reload()
  await expect.poll(() => task.getByTestId('task-name').inputValue()).toBe('Pack the bag')
  const names = () =>
    line.evaluateAll((fields: HTMLTextAreaElement[]) => fields.map((field) => field.value))
  await expect.poll(names).toEqual(['Warm socks', 'Tea', 'Map', 'Cup'])
})

test('keeps words typed in a note while the app was busy, although the page reloads right after them', async () => {
  const noteId = await saveNote('rosa', 'Milk')
  const options = { ...SEPARATE_EDITOR, serviceWorkers: 'allow' } as const
  const { page } = await openApp(await signInAddress('rosa'), options)
  await page.evaluate(() => navigator.serviceWorker.ready)
  await page.getByTestId('recent-notes').getByText('Milk').first().tap()
  await page.waitForURL(`**/note/${noteId}`)
  await noteTextOf(page).focus()
  await page.keyboard.press('ControlOrMeta+End')
  const busy = page.evaluate(() => {
    const end = performance.now() + 1000
    while (performance.now() < end) {}
  })
  await page.keyboard.type(' and tea')
  await Promise.all([busy.catch(() => {}), page.reload()])
  await expect.poll(() => noteTextOf(page).innerText()).toBe('Milk and tea')
})

test('leaving a name field unchanged doesn’t overwrite another device’s new name', async () => {
  const device = await openHome('vera')
  await device.getByRole('tab', { name: 'Tasks' }).tap()
  await add(device, 'task')
  await device.keyboard.type('Pack')
  await device.keyboard.press('Enter')
  await device.getByRole('link', { name: /^Pack/ }).tap()
  const name = device.getByTestId('task-name')
  await name.fill('Pack the bag')
  await device.keyboard.press('Enter')

  const other = await openHome('vera')
  await other.getByRole('link', { name: /^Pack the bag/ }).tap()
  await other.getByTestId('task-name').fill('Pack')
  await other.keyboard.press('Enter')
  await expect.poll(() => name.inputValue()).toBe('Pack')
  await name.focus()
  await name.blur()
  // If the name field had sent a change, the other device would receive it before this subtask.
  await device.getByTestId('add-subtask').fill('Socks')
  await device.keyboard.press('Enter')
  const line = other.getByRole('textbox', { name: /^Subtask/ })
  await expect.poll(() => line.inputValue()).toBe('Socks')
  expect(await other.getByTestId('task-name').inputValue()).toBe('Pack')
})

test('keeps the reading position in a long note after a reload and in larger text, and formats the text on the screen', async () => {
  const lines = Array.from(
    { length: 400 },
    (_, line) => `Line ${line} ${'and on '.repeat(line % 30)}`,
  )
  const noteId = await saveNote('lena', lines.join('\n\n'))
  const device = await openHome('lena')
  await device.getByTestId('recent-notes').getByText('Line 0').first().tap()
  const scroller = editorOf(device).locator('.cm-scroller').first()
  const firstLine = () =>
    scroller.evaluate((element) => {
      const { left, top } = element.getBoundingClientRect()
      return document.elementFromPoint(left + 30, top + 4)?.closest('.cm-line')?.textContent
    })
  await noteTextOf(device).waitFor()
  await scroller.evaluate((element) => element.scrollTo(0, element.scrollHeight * 0.9))
  await untilStored(device, `pref_reading_position:${noteId} {`)
  const read = await firstLine()
  expect(read).toMatch(/^Line 3/)
  await device.reload()
  await device.waitForURL(`**/note/${noteId}`)
  await expect.poll(firstLine).toBe(read)
  await device.getByRole('button', { name: 'More' }).tap()
  await device.getByRole('button', { name: 'Larger text' }).tap()
  await device.keyboard.press('Escape')
  const scale = () => editorOf(device).locator('html').getAttribute('style')
  await expect.poll(scale).not.toContain('--scale: 1;')
  await expect.poll(firstLine).toBe(read)

  // Formatting applies to the text on the screen, although the caret was never placed there.
  const format = device.getByRole('button', { name: 'Format', exact: true })
  // The toolbar from before the focus returned to the text may still be fading out.
  await expect.poll(() => format.count()).toBe(1)
  await format.tap()
  const panel = device.getByTestId('format-panel')
  await panel.getByRole('button', { name: 'Heading', exact: true }).tap()
  await editorOf(device).locator('.heading-2').waitFor()
  expect(await firstLine()).toMatch(/^Line 3/)
})
