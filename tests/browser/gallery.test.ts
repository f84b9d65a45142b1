import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openApp } from './openApp'

test.each(['light', 'dark'])('renders every page of the gallery in %s mode', async (mode) => {
  const { page, expectNoErrors } = await openApp(`/dev/gallery?mode=${mode}&mood=dusk`)
  await onEveryPage(page, async () => {})
  expectNoErrors()
})

test('fits every page on a small phone with large text', async () => {
  const { page } = await openApp('/dev/gallery', { viewport: { width: 320, height: 640 } })
  await page.addStyleTag({ content: 'html { font-size: 22px }' })
  await onEveryPage(page, async (title) => {
    // Poll, because some rows measure themselves first and then change their layout.
    await expect.poll(() => page.evaluate(findCutOff), { message: title }).toEqual([])
  })
})

async function onEveryPage(page: Page, look: (title: string) => Promise<void>) {
  const tiles = page.getByTestId('gallery-pages').getByRole('button')
  await tiles.first().waitFor()
  for (const title of await tiles.allTextContents()) {
    await tiles.getByText(title, { exact: true }).tap()
    await page.getByRole('heading', { name: title, exact: true, level: 1 }).waitFor()
    await look(title)
    await page.getByRole('button', { name: 'Back' }).first().tap()
  }
}

function findCutOff(): string[] {
  const scrollsSideways = (element: Element | null): boolean =>
    element !== null &&
    (['auto', 'scroll'].includes(getComputedStyle(element).overflowX) ||
      scrollsSideways(element.parentElement))
  return [...document.querySelectorAll('[dir="auto"], svg, [role]')]
    .filter((element) => element.getBoundingClientRect().right > innerWidth + 1)
    .filter((element) => !scrollsSideways(element))
    .map((element) => element.textContent || element.outerHTML.slice(0, 80))
}

test('selects list rows by holding and tapping', async () => {
  const { page, expectNoErrors } = await openApp('/dev/gallery?page=selection')
  const row = (title: string) => page.getByText(title, { exact: true }).first()
  await row('Plum tart').tap()
  await page.getByText('row: Plum tart').waitFor()
  const other = page.getByRole('checkbox', { name: 'Letter to Ada' }).first()
  await row('Plum tart').hover()
  await page.mouse.down()
  await other.waitFor()
  await page.mouse.up()
  await other.tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await page.getByText('picked: Plum tart, Letter to Ada').waitFor()
  expectNoErrors()
})

test('makes every control large enough for a finger', async () => {
  const { page } = await openApp('/dev/gallery', { viewport: { width: 393, height: 5000 } })
  await onEveryPage(page, async (title) => {
    // Poll, because some controls measure themselves first and then move.
    await expect.poll(() => page.evaluate(findHardToHit), { message: title }).toEqual([])
  })
})

/** Finds controls that a finger could miss: a tap 20 points from their centre hits no control. */
function findHardToHit(): string[] {
  const controls = '[role=button], [role=tab], [role=radio], [role=checkbox], [role=switch], input'
  return [...document.querySelectorAll(controls)]
    .filter((control) => control.checkVisibility())
    .filter((control) => {
      const { left, top, width, height } = control.getBoundingClientRect()
      const [x, y] = [left + width / 2, top + height / 2]
      const taps = [
        [x, y - 20],
        [x, y + 20],
        [x - 20, y],
        [x + 20, y],
      ] as const
      return taps.some(([tapX, tapY]) => {
        const hit = document.elementFromPoint(tapX, tapY)
        return hit !== null && !hit.closest(controls)
      })
    })
    .map((control) => control.ariaLabel ?? control.textContent)
}

test('selects a tab with the arrow keys, and keeps the underline below it when another tab’s label changes', async () => {
  const { page } = await openApp('/dev/gallery?page=header')
  const tab = (name: string) => page.getByRole('tab', { name })
  await tab('Today').first().focus()
  await page.keyboard.press('ArrowRight')
  const upcoming = tab('Upcoming').first()
  await expect.poll(() => upcoming.getAttribute('aria-selected')).toBe('true')

  const underline = page.getByTestId('gallery-tabs').first().locator('> :last-child')
  const left = async (part: Locator) => Math.round((await part.boundingBox())?.x ?? -1)
  const distance = async () => Math.abs((await left(underline)) - (await left(upcoming)))
  await expect.poll(distance).toBeLessThan(2)
  await tab('Today')
    .first()
    .evaluate((today) => {
      for (const word of today.querySelectorAll('[dir]')) word.textContent = 'All of today'
    })
  await expect.poll(distance).toBeLessThan(2)
})

test('shows the dark background and the text before the fonts have loaded', async () => {
  const { page } = await openApp('/dev/gallery?mode=dark')
  await page.getByRole('heading').first().waitFor()
  await page.route(/\.ttf/, () => {})
  await page.goto(page.url().replace('?mode=dark', ''), { waitUntil: 'commit' })
  await page.waitForFunction(() => document.body !== null)
  expect(await page.evaluate(() => getComputedStyle(document.body).backgroundColor)).toBe(
    'rgb(14, 15, 19)',
  )
  await page.getByRole('heading').first().waitFor()
})

test('updates the background to the time of day after the device has slept', async () => {
  const { page } = await openApp('/dev/gallery')
  await page.evaluate(() =>
    localStorage.setItem('device-facts.json', '{"pref_ground_preference":"auto"}'),
  )
  await page.clock.install({ time: new Date(2026, 5, 17, 10, 30) })
  await page.reload()
  const ground = () =>
    page.getByTestId('ground').evaluate((view) => getComputedStyle(view).backgroundColor)
  const morning = await ground()
  await page.clock.setSystemTime(new Date(2026, 5, 17, 12, 30))
  await page.clock.runFor(31_000)
  await expect.poll(ground).not.toBe(morning)
})

test('changes switches and checkboxes by touch and with the space bar', async () => {
  const { page, expectNoErrors } = await openApp('/dev/gallery?page=controls')
  for (const id of ['gallery-checkbox', 'gallery-switch']) {
    const control = page.getByTestId(id)
    const isOn = () => control.getAttribute('aria-checked')
    const before = await isOn()
    await control.tap()
    await expect.poll(isOn).not.toBe(before)
    await control.press('Space')
    await expect.poll(isOn).toBe(before)
  }
  expectNoErrors()
})

test('shows no sliding animations when the person prefers reduced motion', async () => {
  const { page } = await openApp('/dev/gallery?page=controls')
  const knob = page.getByTestId('gallery-switch-track').locator('div')
  /** Without an animation, the knob is drawn at no more than two positions. */
  const countPositions = async () => {
    const counting = knob.evaluate(async (view) => {
      const positions = new Set<string>()
      for (const end = performance.now() + 1000; performance.now() < end; ) {
        await new Promise(requestAnimationFrame)
        positions.add(getComputedStyle(view).transform)
      }
      return positions.size
    })
    await page.getByTestId('gallery-switch').press('Space')
    return counting
  }
  await expect.poll(countPositions).toBeGreaterThan(2)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(countPositions).toBeLessThanOrEqual(2)
})

test('scrolls a row of chips to its end with the button that is shown to people with a mouse', async () => {
  const viewport = { width: 320, height: 640 }
  const computer = { viewport, hasTouch: false, isMobile: false }
  const { page } = await openApp('/dev/gallery?page=messages', computer)
  const last = page.getByRole('button', { name: 'Next week' })
  const isInSight = () => last.evaluate((chip) => chip.getBoundingClientRect().right < innerWidth)
  await last.waitFor()
  expect(await isInSight()).toBe(false)
  const scrollOn = async () => {
    await page.getByTestId('strip-on').evaluateAll(([button]) => (button as HTMLElement)?.click())
    return isInSight()
  }
  await expect.poll(scrollOn).toBe(true)
})
