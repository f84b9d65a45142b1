import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useApp } from './openApp'

const openApp = useApp()

test.each(['light', 'dark'])('every page of the gallery draws in %s mode', async (mode) => {
  const { page, expectNoErrors } = await openApp(`/dev/gallery?mode=${mode}&mood=dusk`)
  await onEveryPage(page, async () => {})
  expectNoErrors()
})

test('large text on a small phone runs off no page', async () => {
  const { page } = await openApp('/dev/gallery', { viewport: { width: 320, height: 640 } })
  await page.addStyleTag({ content: 'html { font-size: 22px }' })
  await onEveryPage(page, async (title) => {
    expect(await page.evaluate(findCutOff), title).toEqual([])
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

/** The words and drawings that reach beyond the screen's right edge and can't be scrolled to. */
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

test('rows of a list are picked by holding and tapping', async () => {
  const { page, expectNoErrors } = await openApp('/dev/gallery?page=selection')
  const row = (title: string) => page.getByText(title, { exact: true }).first()
  await row('Plum tart').tap()
  await page.getByText('row: Plum tart').waitFor()
  await row('Plum tart').click({ delay: 800 })
  await page.getByRole('checkbox', { name: 'Letter to Ada' }).first().tap()
  await page.getByRole('button', { name: 'Done' }).tap()
  await page.getByText('picked: Plum tart, Letter to Ada').waitFor()
  expectNoErrors()
})

test('switches and check boxes turn by touch and by the space bar', async () => {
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
