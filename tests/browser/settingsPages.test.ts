import { globSync } from 'node:fs'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome } = useDevices()

/** The rows to tap, starting on the Settings page, and the address that they open. */
const journeys: [...rows: string[], path: string][] = [
  ['Background', '/settings/background'],
  ['Fendles', '/settings/fendles'],
  ['Fendles', 'Smart fendles', '/settings/smart-fendles'],
  ['Unfiled notes', '/unfiled'],
  ['Archive', '/archive'],
  ['Recently deleted', '/settings/recently-deleted'],
  ['Librarian', '/settings/librarian'],
  ['Librarian', 'What it may do alone', '/settings/librarian/autonomy'],
  ['Bring older notes up to date', '/settings/older-notes'],
  ['Sync', '/settings/sync'],
  ['Connections', '/settings/connections'],
  ['Sharing', '/settings/sharing'],
  ['Privacy', '/settings/privacy'],
  ['Import', '/settings/import'],
  ['Export everything', '/settings/export'],
  ['About Fendles', '/settings/about'],
]

/**
 * Pages without a journey: Settings itself, where all journeys begin, and pages that need the internet, a connected
 * calendar or a test build.
 */
const LEFT_OUT = [
  '/settings',
  '/settings/connections/calendar',
  '/settings/import/code',
  '/settings/pull-requests',
]

test('every page of Settings opens offline, and cuts off no text on a small phone with large text', async () => {
  const routes = join(import.meta.dirname, '../../app/routes/(library)/settings')
  const pages = globSync('**/*.tsx', { cwd: routes })
    .filter((file) => !file.includes('['))
    .map((file) => join('/settings', file.replace(/(?:\/?index)?\.tsx$/, '')).replace(/\/$/, ''))
  const listed = [...journeys.map((journey) => journey.at(-1)), ...LEFT_OUT]
  expect(pages.filter((page) => !listed.includes(page))).toEqual([])

  const page = await openHome('ada', 'allowed')
  await page.setViewportSize({ width: 320, height: 640 })
  await visit(page, '/settings')
  await page.addStyleTag({ content: 'html { font-size: 24px }' })
  await row(page, 'Privacy').getByText('AI on').waitFor()
  await page.context().setOffline(true)
  await expect.poll(() => cutWords(page)).toEqual([])
  for (const journey of journeys) {
    const visited: string[] = []
    for (const title of journey.slice(0, -1)) {
      visited.unshift(page.url())
      await tap(page, row(page, title))
      await expect.poll(() => page.url()).not.toBe(visited[0])
    }
    expect(new URL(page.url()).pathname).toBe(journey.at(-1))
    await expect.poll(() => cutWords(page), { message: journey.join(' › ') }).toEqual([])
    for (const address of visited) {
      await tap(page, page.getByRole('button', { name: 'Back', exact: true }).last())
      await expect.poll(() => page.url(), { message: journey.join(' › ') }).toBe(address)
    }
  }
})

/** Presses a key first, so that two quick taps at the same place don't count as a double tap. */
async function tap(page: Page, target: Locator): Promise<void> {
  await page.keyboard.press('Shift')
  await target.tap()
}

const row = (page: Page, title: string) =>
  page.getByRole('button', { name: new RegExp(`^${title}`) }).filter({ visible: true })

/** Texts that are cut off, that extend beyond the screen, or that break within a word. */
function cutWords(page: Page): Promise<string[]> {
  return page.evaluate(() => {
    const width = document.documentElement.clientWidth
    const isBroken = ({ firstChild: node }: HTMLElement) =>
      [...(node?.nodeValue ?? '').matchAll(/[^\s-]+/g)].some(({ 0: word, index }) => {
        const range = document.createRange()
        if (node) range.setStart(node, index)
        if (node) range.setEnd(node, index + word.length)
        return range.getClientRects().length > 1
      })
    return [...document.querySelectorAll<HTMLElement>('[dir="auto"]')].flatMap((text) => {
      const { left, right } = text.getBoundingClientRect()
      const isShown = text.checkVisibility({ opacityProperty: true }) && right > left
      const isWide = text.scrollWidth > text.clientWidth + 1 || left < 0 || right > width + 1
      const isCut = isWide || text.scrollHeight > text.clientHeight + 1 || isBroken(text)
      return isShown && isCut ? [text.textContent] : []
    })
  })
}
