import { expect, test } from 'vitest'
import { appears } from './appears'
import { expectMessage } from './appMessages'
import { editorOf } from './noteEditor'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

test('highlights the words in a found note, keeps the results’ scroll position, and ticks a found task', async () => {
  const phone = await openSample()
  await phone.getByTestId('header-circles-search').tap()
  const results = phone.getByTestId('search')
  const field = results.getByRole('textbox', { name: 'Search' })
  await field.pressSequentially('soup')
  await results.getByRole('link', { name: /bowl of soup/ }).tap()
  const found = editorOf(phone).locator('.shown', { hasText: 'soup' })
  await expect.poll(async () => (await found.boundingBox())?.y).toBeLessThan(600)
  await phone.goBack()

  await results.getByRole('checkbox', { name: 'Mark done, Defrost the soup' }).tap()
  await expectMessage(phone, 'Undo')
  await results.getByRole('checkbox', { name: 'Reopen, Defrost the soup' }).waitFor()

  // Most notes contain a word that begins with "t".
  await field.fill('t')
  await results.getByText(/^Notes · (?:[3-9]\d|\d{3})$/).waitFor()
  const list = results.getByTestId('found')
  const scrolled = () => list.evaluate(({ scrollTop }) => scrollTop)
  // Repeats the scrolling, because the list gets longer while it draws its rows.
  const scrollDown = () =>
    list.evaluate((element) => {
      element.scrollTop = 900
      return element.scrollTop
    })
  await expect.poll(scrollDown).toBe(900)
  const isNoteUnderFinger = () =>
    list.evaluate(() => document.elementFromPoint(150, 500)?.closest('[role=link], a') != null)
  await expect.poll(isNoteUnderFinger).toBe(true)
  await phone.touchscreen.tap(150, 500)
  await phone.waitForURL('**/note/*')
  await phone.goBack()
  await expect.poll(scrolled).toBe(900)
  expect(await field.inputValue()).toBe('t')

  await field.fill('sopu')
  await results.getByText('Did you mean "soup"?').tap()
  await results.getByRole('link', { name: /bowl of soup/ }).waitFor()

  // Only the server can find the note with these words.
  await field.fill('mowing contracts')
  const plan = results.getByRole('link', { name: /^Planting plan/ })
  await plan.tap()
  await phone.getByRole('button', { name: 'More' }).tap()
  await phone.getByText('Delete note').tap()
  await phone.getByRole('button', { name: 'Delete', exact: true }).tap()
  await phone.waitForURL('**/search')
  await plan.waitFor({ state: 'detached' })
})

test('selects found notes and tasks together, until the search changes', async () => {
  const phone = await openSample()
  const results = phone.getByTestId('search')
  const boxOf = (name: RegExp) => results.getByRole('checkbox', { name, checked: false })
  const bar = phone.getByText(/^\d SELECTED$/)
  // Retries, because new results can move the row away from the finger.
  const hold = async (name: RegExp) => {
    const isHeld = async () => {
      await results.getByRole('link', { name }).click({ delay: 800 })
      return appears(bar)
    }
    await expect.poll(isHeld).toBe(true)
  }
  await phone.getByTestId('home').waitFor()
  await visit(phone, '/search?q=soup')
  // Wait until the notes are on this device. Before that, the server finds them, but they can't be changed.
  await results.getByRole('heading', { name: /^Notes · / }).waitFor()
  await hold(/bowl of soup/)
  await boxOf(/^Defrost the soup/).tap()
  await phone.getByText('2 SELECTED').waitFor()
  const field = results.getByRole('textbox', { name: 'Search' })
  await field.fill('sou')
  await bar.waitFor({ state: 'detached' })

  await hold(/bowl of soup/)
  await phone.getByRole('button', { name: 'Archive notes' }).tap()
  await expectMessage(phone, 'Archived 1')
  await results.getByText('Show 1 archived note too').tap()
  await hold(/bowl of soup/)
  await phone.getByRole('button', { name: 'Unarchive notes' }).tap()
  await expectMessage(phone, 'Un-archived 1')
})

test('finds notes from years ago with a few taps in the calendar', async () => {
  const phone = await openSample()
  await phone.getByTestId('home').waitFor()
  await visit(phone, '/search')
  await phone.getByRole('button', { name: 'Open filters' }).tap()
  await phone.getByRole('button', { name: 'Filter: Between two days' }).tap()
  const calendar = phone.getByTestId('day-calendar')
  const title = calendar.getByRole('heading').getByRole('button')
  await title.tap()
  const year = Number(await title.innerText())
  await calendar.getByRole('button', { name: 'Previous year' }).tap()
  await calendar.getByRole('radio', { name: 'May' }).tap()
  await calendar.getByTestId(`day-${year - 1}-05-10`).tap()
  await phone.getByText(`${year - 1}-05-10 – `).waitFor()
})
