import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestProvider, type TestProvider } from '../../server/ai/testProvider'
import { expectMessage, keepUndoVisible } from './appMessages'
import { noteTextOf, readShownText } from './noteEditor'
import { useDevices } from './openDevice'

let provider: TestProvider
beforeAll(async () => {
  provider = await startTestProvider()
})
const { openHome, saveNote } = useDevices(() => ({
  ai: provider.settings,
  transcriber: provider.settings,
}))
afterAll(() => provider.stop())

/** Searches only the named toolbar, because the previous tools take a moment to fade out. */
const openAiActions = (page: Page, tools: 'Selected words' | 'Note tools') =>
  page.getByRole('toolbar', { name: tools }).getByRole('button', { name: 'AI actions' }).tap()

test('rewrites the selected words, undoes the change, and keeps a typed request that failed', async () => {
  await saveNote('olga', 'Bring **warm** socks and warm tea')
  const page = await openHome('olga', 'allowed')
  await page.getByTestId('recent-notes').getByText('socks').tap()
  await noteTextOf(page).getByText('warm', { exact: true }).dblclick()

  provider.answer = (words) => ({ text: words.replace('warm', 'woollen') })
  await keepUndoVisible(page)
  await openAiActions(page, 'Selected words')
  await page.getByText('“warm”').waitFor()
  await page.getByRole('button', { name: 'Rewrite' }).tap()
  const proposal = page.getByTestId('ai-proposal')
  await proposal.getByText('Bring woollen socks and warm tea').waitFor()
  await expect.poll(() => noteTextOf(page).textContent()).toBe('Bring warm socks and warm tea')
  await proposal.getByText('Keep').tap()
  await expect.poll(() => noteTextOf(page).textContent()).toBe('Bring woollen socks and warm tea')
  await expectMessage(page, 'Changed your note')
  await page.getByRole('button', { name: 'Undo' }).last().tap()
  await expect.poll(() => noteTextOf(page).textContent()).toBe('Bring warm socks and warm tea')

  provider.answer = () => ({ text: ' ' })
  await openAiActions(page, 'Note tools')
  await page.getByText('The whole note').waitFor()
  await page.getByRole('button', { name: 'Summary' }).tap()
  await proposal.getByText('This note is already too short to summarise.').waitFor()
  await proposal.getByText('Dismiss').tap()

  provider.answer = () => {
    throw new Error('The provider is down.')
  }
  const description = page.getByRole('textbox', { name: 'Describe your change' })
  await description.fill('Make it rhyme')
  await description.press('Enter')
  await proposal.getByText('Dismiss').tap()
  expect(await description.inputValue()).toBe('Make it rhyme')
})

test('offers the AI’s change to a new note even if the AI sheet has been closed', async () => {
  const page = await openHome('otto', 'allowed')
  provider.answer = (words) => ({ text: words.replace('teh', 'the') })
  const release = Promise.withResolvers<void>()
  await page.route('**/v1/ai/transform', async (route) => {
    await release.promise
    await route.continue()
  })
  await page.getByRole('button', { name: 'Add', exact: true }).tap()
  await page.getByTestId('capture-unfurl-note').tap()
  await noteTextOf(page).fill('Feed teh cat')
  await page.getByRole('button', { name: 'Open as a full page' }).tap()
  await openAiActions(page, 'Note tools')
  await page.getByRole('button', { name: 'Proofread' }).tap()
  await page.keyboard.press('Escape')
  await page.getByTestId('ai-sheet').waitFor({ state: 'detached' })
  await keepUndoVisible(page)
  release.resolve()

  await page.getByText('Show', { exact: true }).tap()
  await page.getByTestId('ai-proposal').getByText('Keep').tap()
  await expect.poll(() => noteTextOf(page).textContent()).toBe('Feed the cat')
})

test('cleans up dictated text in a new note, and shows the progress', async () => {
  const page = await openHome('rosa', 'allowed')
  provider.transcribe = () => ({ text: 'um buy plums' })
  provider.answer = () => ({ text: 'Buy plums.' })
  const release = Promise.withResolvers<void>()
  await page.route('**/v1/ai/tidy-speech', async (route) => {
    await release.promise
    await route.continue()
  })
  await page.getByRole('button', { name: 'Add', exact: true }).tap()
  await page.getByTestId('capture-unfurl-note').tap()
  await page.getByRole('button', { name: 'Record a voice note', exact: true }).tap()
  await expect.poll(() => noteTextOf(page).innerText()).toContain('um buy plums')
  await page.getByRole('button', { name: 'Done', exact: true }).tap()
  const work = page.getByTestId('note-work')
  await work.getByText('Cleaning up your words').waitFor()
  release.resolve()
  await work.getByText('Cleaned up').waitFor()
  await expect.poll(() => readShownText(page)).toBe('Buy plums.')
})

test('rewrites the selected words even if another device has moved them', async () => {
  await saveNote('ada', 'tea, tea')
  const [page, other] = [await openHome('ada', 'allowed'), await openHome('ada', 'allowed')]
  for (const device of [page, other]) {
    await device.getByTestId('recent-notes').getByText('tea, tea').tap()
    await noteTextOf(device).waitFor()
  }
  await noteTextOf(page).focus()
  await page.keyboard.press('ControlOrMeta+End')
  await page.keyboard.press('ControlOrMeta+Shift+ArrowLeft')
  await openAiActions(page, 'Selected words')
  await page.getByText('“tea”').waitFor()
  // The other device inserts another "tea", which moves the selected one.
  await noteTextOf(other).focus()
  await other.keyboard.press('ControlOrMeta+Home')
  await other.keyboard.type('tea, ')
  await expect.poll(() => readShownText(page)).toBe('tea, tea, tea')

  provider.answer = (words) => ({ text: words.replace('tea', 'milk') })
  await page.getByRole('button', { name: 'Rewrite' }).tap()
  await page.getByTestId('ai-proposal').getByText('Keep').tap()
  await expect.poll(() => readShownText(other)).toBe('tea, tea, milk')
  // Undo in the editor works too, because the message with "Undo" goes away.
  await noteTextOf(page).press('ControlOrMeta+z')
  await expect.poll(() => readShownText(other)).toBe('tea, tea, tea')

  // The message stays when people leave the note.
  await keepUndoVisible(page)
  await noteTextOf(page).press('End')
  await openAiActions(page, 'Note tools')
  await page.getByRole('button', { name: 'Rewrite' }).tap()
  await page.getByTestId('ai-proposal').getByText('Keep').tap()
  await expect.poll(() => readShownText(other)).toContain('milk')
  await page.goBack()
  await page.getByTestId('recent-notes').waitFor()
  await page.getByRole('button', { name: 'Undo' }).last().tap()
  await expect.poll(() => readShownText(other)).toBe('tea, tea, tea')
})
