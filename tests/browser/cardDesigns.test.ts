import { expect, test } from 'vitest'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

test('shows a note in each card design, and measures how long it takes to draw many blocks', async () => {
  const page = await openSample()
  await page.getByRole('link', { name: /^Garden, / }).waitFor()
  await visit(page, '/dev/note-cards')
  const choose = (name: string) => page.getByRole('button', { name, exact: true }).tap()
  await page.getByRole('button', { name: /^Books & films, / }).tap()
  const cards = page.getByRole('link', { name: /^Pencil in the margins/ })
  await expect.poll(() => cards.count()).toBe(6)

  const clock = page.getByTestId('build-clock')
  for (const blocks of ['Pictures', 'Pins', 'Live maps']) {
    await choose(blocks)
    await expect.poll(() => clock.textContent()).toMatch(/^40 blocks in \d+ ms$/)
  }
  await choose('Off')
  await choose('Block')
  await expect.poll(() => cards.count()).toBe(1)
  expect(await cards.getAttribute('aria-label')).toMatch(/^Pencil in the margins\. 1 picture\. /)
  await cards.tap()
  await page.waitForURL(/\/note\//)
})
