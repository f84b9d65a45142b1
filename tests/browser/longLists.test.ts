import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

/** The list in the middle of the screen. There can be other lists beside or behind it. */
const listInFront = (page: Page) =>
  page.evaluateHandle(() => {
    const middle = document.elementsFromPoint(innerWidth / 2, innerHeight / 2)
    const isList = (part: Element) =>
      part.scrollHeight > part.clientHeight && /auto|scroll/.test(getComputedStyle(part).overflowY)
    return middle.find(isList) ?? null
  })

async function scrollOf(page: Page): Promise<number> {
  const list = await listInFront(page)
  return list.evaluate((part) => Math.round(part?.scrollTop ?? 0))
}

async function scrollTo(page: Page, top: number): Promise<void> {
  // Retries, because lists next to each other may still be sliding.
  const scroll = async () => {
    const list = await listInFront(page)
    await list.evaluate((part, top) => {
      if (part) part.scrollTop = top
    }, top)
    await page.waitForTimeout(300)
    return scrollOf(page)
  }
  await expect.poll(scroll).toBe(top)
}

function isTitleVisible(page: Page): Promise<boolean> {
  return page.evaluate(() =>
    [...document.querySelectorAll('h1')].some((title) =>
      title.checkVisibility({ opacityProperty: true, visibilityProperty: true }),
    ),
  )
}

/** A row that Playwright can tap without scrolling the list. */
async function rowInSight(rows: Locator): Promise<Locator> {
  const index = await rows.evaluateAll((all) =>
    all.findIndex((row) => {
      const { x, y, width, height } = row.getBoundingClientRect()
      const isClear = y > innerHeight / 4
      return isClear && row.contains(document.elementFromPoint(x + width / 2, y + height / 2))
    }),
  )
  return rows.nth(index)
}

type Case = {
  open(page: Page): Promise<unknown>
  rows: string
  scrolledTo: number
}

const lists: Record<string, Case> = {
  'the list of all notes': {
    open: (page) => page.getByTestId('see-all-notes').tap(),
    rows: '[data-testid^="note-row-"]',
    scrolledTo: 900,
  },
  'a fendle': {
    open: (page) => page.getByRole('link', { name: /^Kitchen/ }).tap(),
    rows: '[data-testid^="note-"]',
    scrolledTo: 300,
  },
  'the list of tasks without a date': {
    async open(page) {
      await page.getByTestId('see-all-tasks').tap()
      await page.getByTestId('task-lists-noDate-quiet').tap()
      await page.getByRole('tab', { name: 'No date', selected: true }).waitFor()
    },
    rows: '[data-testid="task-list-noDate"] [data-testid^="task-"][role="link"]',
    scrolledTo: 200,
  },
}

test.each(Object.entries(lists))(
  '%s keeps its scroll position while somebody opens a row and makes a change',
  async (_, { open, rows, scrolledTo }) => {
    const page = await openSample()
    await open(page)
    const links = page.locator(rows)
    await links.locator('visible=true').first().waitFor()
    await scrollTo(page, scrolledTo)
    await (await rowInSight(links)).tap()
    await page.waitForURL(/\/(note|task)\//)
    if (page.url().includes('/note/')) {
      await page.getByTestId('note-more-mark').tap()
      await page.getByRole('button', { name: /^(Pin|Unpin)$/ }).tap()
      // Matches "Pinned" and "Unpinned", because the menu can open before the note's state is known.
      await expectMessage(page, 'inned')
    } else {
      await page
        .getByTestId('task-page')
        .getByRole('checkbox', { name: /^Mark done/ })
        .first()
        .tap()
      await expectMessage(page, 'Done')
    }
    await page.goBack()
    await expect.poll(() => scrollOf(page)).toBe(scrolledTo)
    // The header must not hide, as if somebody had scrolled down. It would take a moment to do so.
    await page.waitForTimeout(300)
    expect(await isTitleVisible(page)).toBe(true)
  },
)

test('moves through the rows of a scrolled list with Tab in the visible order', async () => {
  const page = await openSample()
  await page.getByTestId('see-all-notes').tap()
  const rows = page.locator('[data-testid^="note-row-"]')
  await rows.first().waitFor()
  // The list reuses its rows while scrolling, so their order in the DOM differs from the visible one.
  await scrollTo(page, 900)
  await (await rowInSight(rows)).focus()
  const hasNext = () =>
    rows.evaluateAll((all) => {
      const top = (row: Element | null) => row?.getBoundingClientRect().top ?? 0
      return all.some((row) => top(row) > top(document.activeElement))
    })
  const positions: number[] = []
  while (positions.length < 20) {
    // The next row is drawn a moment after the focus has scrolled the list.
    await expect.poll(hasNext).toBe(true)
    await page.keyboard.press('Tab')
    const y = await page.evaluate(() => document.activeElement?.getBoundingClientRect().y ?? 0)
    positions.push(y + (await scrollOf(page)))
  }
  expect(positions).toEqual(positions.toSorted((a, b) => a - b))
})

test('keeps the keyboard focus on its row while the list scrolls', async () => {
  const page = await openSample()
  await page.getByTestId('see-all-notes').tap()
  await page.getByRole('button', { name: /^This week’s dinners/ }).focus()
  await scrollTo(page, 3000)
  await page.keyboard.press('Enter')
  await expect.poll(() => page.title()).toContain('This week’s dinners')
})

test('keeps each letter typed in the search for a fendle, even between two renders', async () => {
  const page = await openSample()
  const field = page.getByRole('textbox', { name: 'Find a fendle' })
  /** What the field contains directly after typing, when the next letter could already arrive. */
  const typeLetter = async () => {
    await field.tap()
    return field.evaluate((input: HTMLInputElement) => {
      document.execCommand('insertText', false, 'x')
      return input.value
    })
  }
  await page.getByTestId('see-all-notes').tap()
  await page.getByTestId('list-door-fendle').tap()
  expect(await typeLetter()).toBe('x')
  await page.keyboard.press('Escape')
  await field.waitFor({ state: 'detached' })

  await visit(page, '/search')
  await page.getByRole('button', { name: 'Filter by fendle' }).tap()
  expect(await typeLetter()).toBe('x')
})

test('shows the message about a ticked task without covering its neighbours or the tabs', async () => {
  const page = await openSample()
  await page.getByTestId('see-all-tasks').tap()
  const boxes = page.getByTestId('task-list-today').getByRole('checkbox')
  await boxes.first().tap()
  const message = page.getByTestId('app-message')
  await message.getByText('Undo').waitFor()
  const top = async (part: Locator) => (await part.boundingBox())?.y ?? 0
  const tabs = page.getByRole('tab', { name: 'Home', exact: true })
  await expect.poll(async () => (await top(message)) - (await top(boxes.nth(3)))).toBeGreaterThan(0)
  await expect.poll(async () => (await top(tabs)) - (await top(message))).toBeGreaterThan(48)
})
