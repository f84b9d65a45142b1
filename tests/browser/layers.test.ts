import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { sampleNoteId } from '../../server/sample/sampleOperations'
import { expectMessage, keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { noteTextOf, pressEscape } from './noteEditor'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

type Layer = {
  path: string
  /** Returns the control that opens the layer. If it is in a menu, opens the menu first. */
  opener(page: Page): Promise<Locator>
  shown(page: Page): Locator
  /** The rest of the page can still be used while this layer is open. */
  isBeside?: true
}

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true })
const menuRow = async (page: Page, menu: string, row: string) => {
  await button(page, menu).tap()
  return button(page, row)
}

const layers: Record<string, Layer> = {
  'the capture menu': {
    path: '/',
    opener: async (page) => button(page, 'Add'),
    shown: (page) => button(page, 'New task'),
  },
  'a new task': {
    path: '/',
    opener: (page) => menuRow(page, 'Add', 'New task'),
    shown: (page) => page.getByTestId('new-task'),
  },
  'a new note': {
    path: '/',
    opener: (page) => menuRow(page, 'Add', 'New note'),
    shown: (page) => button(page, 'Open as a full page'),
  },
  'a menu': {
    path: '/notes',
    opener: async (page) => button(page, 'More list actions'),
    shown: (page) => button(page, 'Select items'),
  },
  'selected rows': {
    path: '/notes',
    opener: (page) => menuRow(page, 'More list actions', 'Select items'),
    shown: (page) => page.getByTestId('selection-bar'),
    isBeside: true,
  },
  'a sheet': {
    path: '/notes',
    opener: async (page) => page.getByTestId('list-door-fendle'),
    shown: (page) => page.getByTestId('filter-show'),
  },
  'the fendles inside Garden': {
    path: '/fendles',
    opener: async (page) => {
      const inside = button(page, 'Look inside Garden')
      if (!(await inside.isVisible())) await page.getByRole('button', { name: /^Garden, / }).tap()
      return inside
    },
    shown: (page) => button(page, 'Back'),
    isBeside: true,
  },
}

const coveredFocus = (page: Page) =>
  page.evaluate(() => {
    const focused = document.activeElement
    if (!focused || focused === document.body) return null
    const { x, y, width, height } = focused.getBoundingClientRect()
    const topmost = document.elementFromPoint(x + width / 2, y + height / 2)
    const isVisible = focused.contains(topmost) || topmost?.contains(focused)
    return isVisible ? null : focused.getAttribute('aria-label')
  })

/**
 * Elements that a person can't scroll, but that the browser has scrolled to bring the focused
 * element into view.
 */
const pushedAside = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('*')]
      .filter((part) => part.scrollTop > 0 && getComputedStyle(part).overflowY === 'hidden')
      .map((part) => `${part.textContent} by ${part.scrollTop}`),
  )

test('opens menus and other layers only once on a double tap, keeps the focus in them, and stays on the page when they close', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/search')
  for (const [name, { path, opener, shown, isBeside }] of Object.entries(layers)) {
    await page.goto(path)
    for (const leave of [() => page.goBack(), () => pressEscape(page)]) {
      await (await opener(page)).dblclick()
      await shown(page).waitFor()
      for (let stop = 1; stop <= 8 && !isBeside; stop += 1) {
        await page.keyboard.press('Tab')
        // Poll, because an element that is still sliding in can be outside the window or behind another one.
        await expect.poll(() => coveredFocus(page), { message: name }).toBeNull()
      }
      expect(await pushedAside(page), name).toEqual([])
      await leave()
      await shown(page).waitFor({ state: 'hidden' })
      expect(new URL(page.url()).pathname, name).toBe(path)
    }
  }
})

test('keeps the keyboard focus after visiting a page, changing the view and selecting rows', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/notes')
  const focused = page.locator(':focus')
  const press = async (control: Locator) => {
    await control.focus()
    await page.keyboard.press('Enter')
  }
  const row = button(page, /^A speech for Mamma/)
  await press(row)
  await noteTextOf(page).waitFor()
  await page.goBack()
  await expect.poll(() => focused.textContent()).toMatch(/^A speech for Mamma/)

  // The focus returns before the sheet has gone, so that the next key isn't lost.
  const opener = button(page, 'Open filters')
  await press(opener)
  await page.getByTestId('filter-show').waitFor()
  await opener.evaluate((control) => {
    control.onfocus = () => {
      control.dataset.below = document.querySelector('[role=dialog]') ? 'a sheet' : 'nothing'
    }
  })
  await pressEscape(page)
  await expect.poll(() => opener.getAttribute('data-below')).toBe('a sheet')
  await page.getByTestId('filter-show').waitFor({ state: 'detached' })

  // The "Tasks" tab has been opened before.
  const tab = (name: string) => page.getByRole('tab', { name, exact: true })
  await visit(page, '/')
  await press(tab('Tasks'))
  await press(tab('Home'))
  // Until then, "See all" can't get the focus, and the address is still that of the tasks.
  await page.waitForURL(({ pathname }) => pathname === '/')
  await press(page.getByTestId('see-all-tasks'))
  await page.waitForURL('**/tasks')
  await page.goBack()
  await expect.poll(() => focused.getAttribute('data-testid')).toBe('see-all-tasks')
  await visit(page, '/notes')

  await press(button(page, 'More list actions'))
  await press(button(page, 'Select items'))
  const bar = page.getByTestId('selection-bar')
  await bar.waitFor()
  await focused.waitFor()
  // The bar must be reached before the rows, of which there are more than a hundred.
  for (let stop = 1; stop <= 8 && !(await bar.locator(':focus').count()); stop += 1)
    await page.keyboard.press('Tab')
  expect(await bar.locator(':focus').count()).toBe(1)
  await press(button(page, 'Leave selection mode'))
  await bar.waitFor({ state: 'detached' })
  await focused.waitFor()

  // The map and the list each draw their own "Map | List" switch. The focus moves to the new one.
  await visit(page, '/map')
  await press(page.getByRole('tab', { name: 'List', exact: true }))
  await page.getByTestId('place-list').waitFor()
  await expect.poll(() => focused.textContent()).toBe('List')

  await visit(page, '/fendles')
  await press(page.getByRole('button', { name: /^Open .+, \d+ notes?$/ }))
  await page.waitForURL('**/fendle/*')
  await page.goBack()
  await expect.poll(() => focused.getAttribute('aria-label')).toMatch(/^Open .+, \d+ notes?$/)

  // When a button disappears, the focus moves to what replaces it.
  await visit(page, '/')
  await page.getByRole('link', { name: /^Garden, / }).tap()
  const fendle = page.getByTestId('fendle-page').last()
  await fendle.getByRole('button', { name: 'Filter' }).tap()
  await page.getByRole('checkbox', { name: /^Seeds/ }).tap()
  await page.getByTestId('filter-show').tap()
  await page.getByTestId('filter-show').waitFor({ state: 'detached' })
  await fendle.getByRole('button', { name: /^Places, 0/ }).tap()
  await press(button(page, 'Clear filters'))
  await expect.poll(() => focused.textContent()).toMatch(/botaniska/)
})

test('keeps the focused control in sight while a message is shown, and puts the message away with Escape', async () => {
  const page = await openSample()
  const ticked = page.getByRole('checkbox', { name: /^Mark done/ }).first()
  await keepUndoVisible(page)
  await ticked.focus()
  await page.keyboard.press('Space')
  const message = page.getByTestId('app-message')
  await message.waitFor()

  await visit(page, '/settings')
  const row = button(page, /^Morning reminders/)
  await row.focus()
  const { y } = await boxAtRest(row)
  await page.keyboard.press('Enter')
  await page.getByTestId('reminder-hour-sheet').waitFor()
  await pressEscape(page)
  // While the sheet is open, the message is at the top.
  await expect.poll(async () => (await boxAtRest(message)).y).toBeGreaterThan(y)
  expect((await boxAtRest(row)).y).toBe(y)

  await visit(page, `/note/${sampleNoteId('red lentil soup')}`)
  const cards = page.getByTestId('card-rail')
  const recipe = cards.getByRole('button', { name: /^Red lentil soup/ })
  await boxAtRest(recipe)
  await button(page, 'AI actions').focus()
  await page.keyboard.press('Tab')
  await button(page, 'Close the cards').waitFor()
  const tabs = await boxAtRest(cards.getByRole('tablist'))
  expect((await boxAtRest(recipe)).y).toBeGreaterThanOrEqual(tabs.y + tabs.height)

  await message.getByRole('button').focus()
  await page.keyboard.press('Escape')
  await message.waitFor({ state: 'detached' })
  await expect.poll(() => recipe.evaluate((card) => card.matches(':focus'))).toBe(true)
})

test('closes a sheet or menu with the browser’s Back button and keeps the page below unchanged', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/search')
  const search = page.getByRole('textbox', { name: 'Search' })
  await search.fill('bread')
  await button(page, 'Open filters').tap()
  await page.getByTestId('search-filter-sheet').waitFor()
  await page.goBack()
  await page.getByTestId('search-filter-sheet').waitFor({ state: 'hidden' })
  expect(await search.inputValue()).toBe('bread')

  await visit(page, '/notes')
  const note = page.getByRole('button', { name: /^A speech for Mamma/ })
  await note.scrollIntoViewIfNeeded()
  const before = await boxAtRest(note)
  await button(page, 'More list actions').tap()
  await button(page, 'Select items').waitFor()
  await page.goBack()
  await button(page, 'Select items').waitFor({ state: 'hidden' })
  await expect.poll(() => note.boundingBox()).toEqual(before)
})

test('doesn’t move a sheet when its rows collapse, or close it when the window gets narrower', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/notes')
  await button(page, 'Open filters').tap()
  const show = page.getByTestId('filter-show')
  const bottomEdge = async () => {
    // Wait about as long as a sheet needs to open.
    await page.waitForTimeout(500)
    const box = await show.boundingBox()
    return box && Math.round(box.y + box.height)
  }
  await button(page, 'Expand Home').tap()
  const whileOpen = await bottomEdge()
  await button(page, 'Collapse Home').tap()
  expect(await bottomEdge()).toBe(whileOpen)
  await page.keyboard.press('Escape')
  await show.waitFor({ state: 'detached' })

  await visit(page, '/tasks')
  await button(page, 'Filter by fendle').tap()
  const fendles = page.getByRole('dialog', { name: 'Fendle' })
  await fendles.waitFor()
  await page.setViewportSize({ width: 280, height: 852 })
  await page.waitForTimeout(500)
  expect(await fendles.isVisible()).toBe(true)
})

test('ignores the second click of a double click on a fendle, because its page is already open', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).click()
  // Double-click a fendle on this page, because what the home screen shows depends on the day.
  const seeds = page.getByRole('link', { name: /^Seeds, / })
  await seeds.hover()
  const box = await seeds.boundingBox()
  if (!box) throw new Error('The link isn’t on the screen.')
  const tools = await page.context().newCDPSession(page)
  const start = Date.now() / 1000
  /** The timestamps make two clicks a double click, even if the new page takes long to open. */
  const click = async (seconds: number) => {
    const at = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
    const timestamp = start + seconds
    const mouse = { ...at, timestamp, button: 'left', clickCount: 1 } as const
    await tools.send('Input.dispatchMouseEvent', { ...mouse, type: 'mousePressed' })
    await tools.send('Input.dispatchMouseEvent', { ...mouse, type: 'mouseReleased' })
  }
  await click(0)
  await seeds.waitFor({ state: 'hidden' })
  // The new page has something clickable under the mouse.
  await page.locator(':is([role=link], [role=button]):hover').waitFor()
  const opened = page.url()
  await click(0.2)
  await page.getByRole('link', { name: /^Sowing, / }).hover()
  expect(page.url()).toBe(opened)
  await page.getByRole('link', { name: /^Sowing, / }).click()
  await page.waitForURL((url) => !url.pathname.startsWith('/fendle/'))
})

test('doesn’t open the capture menu with the second of two quick taps on “send”', async () => {
  const page = await openSample()
  await button(page, 'Add').tap()
  await button(page, 'New task').tap()
  await page.keyboard.type('Water the chillies')
  await page.getByTestId('task-send').dblclick({ delay: 30 })
  await page.getByTestId('new-task').waitFor({ state: 'detached' })
  await expect.poll(() => button(page, 'Add').isVisible()).toBe(true)
  expect(await button(page, 'New task').count()).toBe(0)
})

test('moves a task down three rows with three quick key presses, and creates only one task with a double tap', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/tasks')
  await page.getByRole('tab', { name: 'No date' }).tap()
  // Without the test id, this would also find the previous list's sliders until the tab changes.
  const handles = page.getByTestId('task-list-noDate').getByRole('slider')
  const order = () =>
    handles.evaluateAll((handles) => {
      const top = (handle: Element) => handle.getBoundingClientRect().top
      return handles.sort((a, b) => top(a) - top(b)).map((handle) => handle.ariaLabel ?? '')
    })
  await expect.poll(async () => (await order()).length).toBeGreaterThan(3)
  const [first = ''] = await order()
  await page.getByRole('slider', { name: first, exact: true }).focus()
  for (let key = 1; key <= 3; key += 1) await page.keyboard.press('ArrowDown')
  await expect.poll(async () => (await order()).indexOf(first)).toBe(3)

  await visit(page, '/notes')
  await page
    .getByTestId(/^note-row-/)
    .first()
    .tap()
  await noteTextOf(page).focus()
  await page.keyboard.press('ControlOrMeta+End')
  await page.keyboard.type('\n\nSharpen the knives')
  await page.keyboard.press('Shift+Home')
  await button(page, 'Make a task').dblclick()
  await expectMessage(page, 'Added as a task')
  await visit(page, '/tasks')
  await page.getByRole('tab', { name: 'No date' }).tap()
  const made = page.getByRole('slider', { name: 'Move Sharpen the knives' })
  await made.first().waitFor()
  expect(await made.count()).toBe(1)
})
