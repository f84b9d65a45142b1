import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { keepUndoVisible } from './appMessages'
import { drag } from './drag'
import { PHONE, useOnePhone } from './openApp'

const openOnPhone = useOnePhone()

async function openGallery(gallery: string, viewport = PHONE.viewport) {
  const { page, expectNoErrors } = await openOnPhone(`/dev/gallery?page=${gallery}`)
  await page.setViewportSize(viewport)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const expectReport = (words: string) =>
    page.getByTestId('gallery-report').getByText(words).waitFor()
  const expectFocus = (name: string) =>
    expect
      .poll(() => button(name).evaluate((element) => element === document.activeElement))
      .toBe(true)
  return { page, expectNoErrors, button, expectReport, expectFocus }
}

test('chooses from a menu by tap or keyboard, and closes it with Escape or a tap outside', async () => {
  const { page, expectNoErrors, button, expectReport, expectFocus } = await openGallery('menus')
  // A double tap only opens one menu.
  await button('Recording menu').dblclick()
  await button('Copy words').tap()
  // The page reports the index of the chosen option. Closing a menu chooses the last one, "Cancel".
  await expectReport('menu: 1')

  await button('Menu with a title').press('Enter')
  await button('Only this event').press('Enter')
  await expectReport('menu: 0')
  await expectFocus('Menu with a title')

  await button('Menu with a title').press('Enter')
  await button('Only this event').waitFor()
  await page.keyboard.press('Escape')
  await expectReport('menu: 2')
  await expectFocus('Menu with a title')

  await button('Recording menu').tap()
  // A trial tap waits until the menu has stopped moving.
  await button('Copy words').tap({ trial: true })
  await page.touchscreen.tap(200, 40)
  await expectReport('menu: 3')
  expectNoErrors()
})

test('closes a sheet with its button or Escape, and opens it again', async () => {
  const { page, expectNoErrors, button, expectReport, expectFocus } = await openGallery('sheets')
  await button('Sheet without results').press('Enter')
  // The first "Close" button is the dimmed screen behind the sheet.
  await button('Close').last().press('Enter')
  await expectReport('closed: Sheet without results')
  await expectFocus('Sheet without results')

  await button('Overflow menu').tap()
  await button('Mark read').tap()
  await expectReport('chose stateVerb')
  await page.keyboard.press('Escape')
  await expectReport('closed: Overflow menu')
  await button('Overflow menu').tap()
  await button('Mark read').tap({ trial: true })
  // A finger on the sheet can't keep it open.
  const dragging = drag(page, { from: 700, to: 800 })
  await page.waitForTimeout(100)
  await page.keyboard.press('Escape')
  await dragging
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0)
  expectNoErrors()
})

test('a sheet closes with its page, even if the page goes away while the sheet opens', async () => {
  const { page, expectNoErrors } = await openOnPhone('/dev/gallery')
  for (const delay of [0, 10, 20, 40, 80, 160, 300]) {
    // A tap would be ignored here, because a layer has just closed.
    await page.getByRole('button', { name: 'Sheets', exact: true }).press('Enter')
    const opener = page.getByRole('button', { name: 'Fendle sheet', exact: true })
    await opener.waitFor()
    await opener.evaluate((button: HTMLElement, wait) => {
      button.click()
      setTimeout(() => history.back(), wait)
    }, delay)
    // Unlike its button, the text can still be found behind an open sheet.
    await page.getByText('Fendle sheet').waitFor({ state: 'detached' })
    await expect
      .poll(() => page.getByRole('dialog').count(), { message: `after ${delay} ms` })
      .toBe(0)
  }
  expectNoErrors()
})

test('closes an alert with its buttons or Escape', async () => {
  const { page, expectNoErrors, button, expectReport, expectFocus } = await openGallery('menus')
  await button('Alert').press('Enter')
  await button('Sign out').press('Enter')
  await expectReport('alert: Sign out')
  await button('Alert').press('Enter')
  await button('Sign out').waitFor()
  await page.keyboard.press('Escape')
  await expectReport('alert: dismissed')
  await expectFocus('Alert')
  expectNoErrors()
})

test('types in a sheet that is open above another one, and closes one sheet per Escape', async () => {
  const { page, expectNoErrors, button, expectReport, expectFocus } = await openGallery('sheets')
  await button('Fendle sheet').press('Enter')
  const sheet = page.getByRole('dialog', { name: 'Edit fendle' })
  await sheet.getByRole('button', { name: 'Name' }).press('Enter')
  const field = page.getByRole('dialog', { name: 'Rename' }).getByRole('textbox')
  await expect.poll(() => field.evaluate((input) => input === document.activeElement)).toBe(true)
  await page.keyboard.press('End')
  await page.keyboard.type('!?', { delay: 50 })
  await expect.poll(() => field.inputValue()).toBe('Travel!?')
  await page.keyboard.press('Escape')
  await field.waitFor({ state: 'detached' })

  await keepUndoVisible(page)
  await button('Move').tap()
  await expect.poll(() => isInSight(page.getByTestId('app-message'))).toBe(true)
  await page.keyboard.press('Escape')
  await expectReport('closed: Fendle sheet')
  await expectFocus('Fendle sheet')
  expectNoErrors()
})

test.each([
  ['Long sheet', 'role=button[name=/^Row 20/]', 'Show calendars'],
  ['Saved again', 'data-testid=duplicate-save-sheet-source-b', 'These are different places'],
])(
  'scrolls to the last row of the sheet “%s” in a small window with large text, and keeps its button visible',
  async (...sheet) => {
    const [name, lastRow, lastButton] = sheet
    const viewport = { width: 320, height: 390 }
    const { page, button } = await openGallery('sheets', viewport)
    await page.addStyleTag({ content: 'html { font-size: 28px }' })
    await button(name).tap()
    // Scroll with the wheel only. Playwright's `tap` can scroll even where a person couldn't.
    await expect.poll(() => isInSight(button(lastButton))).toBe(true)
    await page.mouse.move(160, 200)
    const scrollToEnd = async () => {
      await page.mouse.wheel(0, 5000)
      return isInSight(page.locator(lastRow))
    }
    await expect.poll(scrollToEnd).toBe(true)
    await expect.poll(() => isInSight(button(lastButton))).toBe(true)
  },
)

function isInSight(locator: Locator): Promise<boolean> {
  return locator.evaluate((element) => {
    const { x, width, top, bottom } = element.getBoundingClientRect()
    const hits = (y: number) => element.contains(document.elementFromPoint(x + width / 2, y))
    return hits(top + 2) && hits(bottom - 2)
  })
}

test('presses the element that was touched, even if it moves before the finger is lifted', async () => {
  const { page, button } = await openGallery('sheets')
  await button('Overflow menu').waitFor()
  const pressed = await page.evaluateHandle(() => {
    const pressed: string[] = []
    const rows = document.createElement('div')
    rows.style.cssText = 'position: fixed; inset: 0; z-index: 9; display: grid'
    for (const name of ['first', 'second', 'third']) {
      const row = document.createElement('button')
      row.textContent = name
      row.addEventListener('click', () => pressed.push(name))
      rows.append(row)
    }
    // Moves the rows on the first touch, like a sheet that is still opening.
    rows.addEventListener('touchstart', () => {
      rows.style.transform = 'translateY(-33%)'
    })
    document.body.append(rows)
    return pressed
  })
  await button('second').tap()
  await expect.poll(() => pressed.jsonValue()).toEqual(['second'])
})
