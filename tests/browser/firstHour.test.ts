import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { noteOp, openTestAccount } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { drag } from './drag'
import { useFreshServer } from './freshServer'
import { noteTextOf, titleOf } from './noteEditor'
import { openApp } from './openApp'
import { signUp } from './signUp'

const getServer = useFreshServer()

const KINDS = [
  ['Heading', '.heading-2'],
  ['Quote', '.quote'],
  ['Bulleted list', '.item:has(.bullet)'],
  ['Numbered list', '.item:has(.number)'],
  ['Checklist', '.item:has(.box)'],
  ['Code block', '.code:not(.fence)'],
] as const

test('lets a new person write, file and find a note, tick its checklist, and scroll a long list', async () => {
  const server = getServer()
  // Makes the app show the sign-up code.
  server.context.settings.sample = true
  const { page } = await openApp('/', { baseURL: server.url })
  await signUp(page, 'lena@example.test')
  await keepUndoVisible(page)

  await page.getByRole('button', { name: 'New note' }).tap()
  const note = noteTextOf(page)
  await titleOf(page).tap()
  await page.keyboard.type('First hour\n')
  await page.getByRole('button', { name: 'Format', exact: true }).tap()
  const panel = page.getByTestId('format-panel')
  for (const [kind, selector] of KINDS) {
    await panel.getByRole('button', { name: kind, exact: true }).tap()
    await note.locator(selector).last().waitFor()
    await page.keyboard.type(`one ${kind}`)
    await expect.poll(() => note.locator(selector).allTextContents()).toContainEqual(line(kind))
    // The second Return ends a list.
    await page.keyboard.type('\n\n')
  }
  await panel.getByRole('button', { name: 'Close' }).tap()
  await page.getByRole('button', { name: 'Save the note' }).tap()
  await page.waitForURL('**/note/*')

  // Stop the clock, because the Move button disappears after a few seconds, and a busy machine may be too slow.
  await page.clock.setFixedTime(new Date())
  await page.getByRole('button', { name: 'Back' }).tap()
  await page.getByTestId('save-receipt').getByRole('button', { name: 'Move' }).tap()
  await page.clock.setSystemTime(new Date())
  const picker = page.getByTestId('fendle-picker')
  await picker.getByRole('textbox').fill('Garden')
  await picker.getByText(/Garden/).tap()
  await expectMessage(page, 'Garden')
  await page.getByRole('alert').getByRole('button', { name: 'Undo' }).tap()
  await expectMessage(page, 'Move undone')

  await page.getByTestId('recent-notes').getByText('First hour').tap()
  const box = note.getByRole('checkbox', { name: 'one Checklist' })
  await box.tap()
  await expect.poll(() => box.getAttribute('aria-checked')).toBe('true')
  await page.getByRole('button', { name: 'Back' }).tap()

  const { push } = await openTestAccount(server, 'lena')
  const many = Array.from({ length: 100 }, (_, index) => `Bulb ${index}`)
  await push(...many.map((content) => noteOp(newId(), { content, source: 'text' })))
  await page.getByTestId('see-all-notes').tap()
  const list = page.getByTestId('all-notes')
  await list.getByText('101 notes', { exact: true }).waitFor()
  // Touches at the right edge must reach the list, although its scroll thumb appears there after the first drag.
  for (let times = 0; times < 2; times += 1) await drag(page, { x: 380, from: 700, to: 400 })
  const rowInMiddle = () =>
    page.evaluate(() => {
      const row = document.elementFromPoint(150, 500)?.closest('[data-testid^="note-row-"]')
      return row?.getAttribute('data-testid')?.replace('note-row-', '')
    })
  const row = await rowInMiddle()
  await page.touchscreen.tap(380, 500)
  await page.waitForURL(`**/note/${row}`)
  await page.getByRole('button', { name: 'Back' }).tap()
  await expect.poll(rowInMiddle).toBe(row)

  // Otherwise, this could count as a double tap.
  await page.keyboard.press('Shift')
  await page.getByRole('button', { name: 'Back' }).tap()
  await page.getByRole('button', { name: 'Search' }).tap()
  const search = page.getByTestId('search')
  await search.getByRole('textbox', { name: 'Search' }).fill('numbered')
  await search.getByRole('link', { name: /^First hour/ }).waitFor()
})

const line = (kind: string) => expect.stringContaining(`one ${kind}`)
