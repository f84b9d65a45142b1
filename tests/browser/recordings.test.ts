import { expect, test } from 'vitest'
import { sampleNoteId } from '../../server/sample/sampleOperations'
import { keepUndoVisible } from './appMessages'
import { useSample } from './openSample'
import { playALittle } from './playALittle'
import { visit } from './visit'

const openSample = useSample()

test('plays a recording from any word, restores it after deletion, and finds it by its words', async () => {
  const page = await openSample()
  await page.getByTestId('recent-notes').waitFor()
  await visit(page, `/note/${sampleNoteId('encore')}`)
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  const play = button('Play recording, 9 seconds')
  const waveform = page.getByRole('slider', { name: 'Position' })
  const position = async () => Number(await waveform.getAttribute('aria-valuenow'))

  await playALittle(page)
  await waveform.tap()
  await expect.poll(position).toBe(5)

  await page.getByTestId('rail-tab-recording').tap()
  await page.getByTestId('spoken-paragraph').getByText('Thursday.').tap()
  await expect.poll(position).toBeGreaterThanOrEqual(9)
  // The recording ends soon, and can be played again.
  await play.waitFor()

  await keepUndoVisible(page)
  await page.getByTestId('recording-on-card').getByRole('button', { name: 'More' }).tap()
  await page.getByText('Delete recording', { exact: true }).tap()
  await button('Delete').tap()
  await play.waitFor({ state: 'detached' })
  await button('Undo').tap()
  await playALittle(page)

  await visit(page, '/search')
  const search = page.getByTestId('search')
  await search.getByRole('textbox', { name: 'Search' }).fill('old sheets')
  await search.getByRole('link', { name: /^Encore. Recording/ }).tap()
  const spokenWord = page.getByTestId('spoken-paragraph').getByText('sheets').last()
  const isInSight = () =>
    spokenWord.evaluate((word) => {
      const { left, top } = word.getBoundingClientRect()
      return word.contains(document.elementFromPoint(left + 3, top + 3))
    })
  await expect.poll(isInSight).toBe(true)
})
