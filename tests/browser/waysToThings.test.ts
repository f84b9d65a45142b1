import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

const listOf = (page: Page) => page.getByTestId('thing-list').last()
const bookOf = (page: Page) => page.getByTestId('thing-page').last().getByText('The Island Year')

test('opens lists and pages of things from all parts of the app', async () => {
  const page = await openSample()

  await page.getByTestId('home-face-library').tap()
  const tile = page.getByTestId('kind-tile-book')
  const [, books = ''] = /, (\d+) books$/.exec((await tile.getAttribute('aria-label')) ?? '') ?? []
  await tile.tap()
  await listOf(page).getByText(`${books} books`, { exact: true }).first().waitFor()
  await page.goBack()

  await visit(page, '/fendles')
  await page.getByTestId('browser-face-library').tap()
  await page.getByTestId('shelf-book').tap()
  const shelf = page.getByTestId('shelf-preview-book')
  await shelf.getByRole('button', { name: `Open Books, ${books} books` }).waitFor()
  await shelf
    .getByTestId(/^preview-thing-/)
    .first()
    .tap()
  await page.getByTestId('thing-page').waitFor()
  // The tab still shows the library instead of the fendles.
  await visit(page, '/fendles')
  await page.getByTestId('shelf-note').waitFor()

  await visit(page, '/')
  await page.getByTestId('home-face-fendles').tap()
  await page.getByRole('link', { name: /^Books & films, / }).tap()
  const fendle = page.getByTestId('fendle-page').last()
  await fendle.getByRole('img', { name: 'Shows the cover of The Island Year' }).first().waitFor()
  const chip = fendle.getByRole('button', { name: /^Books, \d+$/ })
  const onFendle = Number(/\d+$/.exec((await chip.getAttribute('aria-label')) ?? '')?.[0])
  expect(onFendle).toBeLessThan(Number(books))
  await chip.tap()
  await listOf(page)
    .getByText(new RegExp(`^${onFendle} of ${books}`))
    .first()
    .waitFor()
  await page.goBack()

  await fendle.getByRole('link', { name: /^Book circle/ }).tap()
  await page.getByRole('tab', { name: '1 book' }).tap()
  await page
    .getByRole('button', { name: /^The Island Year/ })
    .last()
    .tap()
  await bookOf(page).first().waitFor()

  await visit(page, '/search')
  await page.getByRole('textbox', { name: 'Search' }).fill('Bertil')
  await page.getByRole('link', { name: /^Bertil\. / }).tap()
  await page.getByTestId('thing-page').last().getByRole('heading', { name: 'Bertil' }).waitFor()
})

test('shows a stored cover when pictures can’t be downloaded', async () => {
  const page = await openSample()
  await page.getByTestId('home').waitFor()
  await visit(page, '/library/books')
  const covers = listOf(page).locator('img')
  const areDrawn = () =>
    covers.evaluateAll((images) =>
      images.map((image) => image instanceof HTMLImageElement && image.naturalWidth > 0),
    )
  await expect.poll(areDrawn).toContain(true)
  // Pictures are stored after they have been shown. Poll, because nothing on the page shows that.
  await expect.poll(() => page.evaluate(countStoredPictures)).toBeGreaterThan(0)

  await page.route('**/files/pictures/*', (route) => route.abort())
  await page.reload()
  await listOf(page).locator('img[src^="blob:"]').first().waitFor({ state: 'attached' })
  await expect.poll(areDrawn).toContain(true)
})

async function countStoredPictures(): Promise<number> {
  const files = await (await navigator.storage.getDirectory()).getDirectoryHandle('files')
  let count = 0
  for await (const account of files.values()) {
    if (!(account instanceof FileSystemDirectoryHandle)) continue
    const pictures = await account.getDirectoryHandle('pictures').catch(() => null)
    if (pictures) for await (const _ of pictures.keys()) count += 1
  }
  return count
}
