import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestProvider, type TestProvider } from '../../server/ai/testProvider'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'
import { expectTold, keepOffers } from './told'

let provider: TestProvider
beforeAll(async () => {
  provider = await startTestProvider()
})
const { openHome, saveNote } = useDevices(() => ({ ai: provider.settings }))
afterAll(() => provider.stop())

/** The tools that were there before these take a moment to fade. */
const openAiActions = (page: Page, tools: 'Selected words' | 'Note tools') =>
  page.getByRole('toolbar', { name: tools }).getByRole('button', { name: 'AI actions' }).tap()

test('a model rewrites the words that were chosen, and the person keeps them or not', async () => {
  await saveNote('olga', 'Bring **warm** socks and warm tea')
  const page = await openHome('olga', 'allowed')
  await page.getByTestId('recent-notes').getByText('socks').tap()
  await noteTextOf(page).getByText('warm', { exact: true }).dblclick()

  provider.answer = (words) => ({ text: words.replace('warm', 'woollen') })
  await keepOffers(page)
  await openAiActions(page, 'Selected words')
  await page.getByText('“warm”').waitFor()
  await page.getByRole('button', { name: 'Rewrite' }).tap()
  const proposal = page.getByTestId('ai-proposal')
  await proposal.getByText('Bring woollen socks and warm tea').waitFor()
  await expect.poll(() => noteTextOf(page).textContent()).toBe('Bring warm socks and warm tea')
  await proposal.getByText('Keep').tap()
  await expect.poll(() => noteTextOf(page).textContent()).toBe('Bring woollen socks and warm tea')
  await expectTold(page, 'Changed your note')
  await page.getByRole('button', { name: 'Undo' }).last().tap()
  await expect.poll(() => noteTextOf(page).textContent()).toBe('Bring warm socks and warm tea')

  provider.answer = () => ({ text: ' ' })
  await openAiActions(page, 'Note tools')
  await page.getByText('The whole note').waitFor()
  await page.getByRole('button', { name: 'Summary' }).tap()
  await proposal.getByText('This note is already too short to summarise.').waitFor()
  await proposal.getByText('Dismiss').tap()
  await page.getByRole('button', { name: 'Proofread' }).waitFor()
})
