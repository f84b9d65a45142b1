import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice, saveNote } = useDevices()

const fieldOf = (device: Page) => device.getByTestId('chat-field')
const newestOf = (device: Page) => device.getByTestId('chat-turn').first()

async function ask(device: Page, question: string): Promise<void> {
  await fieldOf(device).fill(question)
  await fieldOf(device).press('Enter')
}

test('gives an answer with links to its sources, and keeps the conversation and the draft after a reload', async () => {
  await saveNote('nora', 'The choir sings on Thursdays')
  const device = await openHome('nora', 'allowed')
  await visit(device, '/ask')
  await fieldOf(device).fill('What about')
  await fieldOf(device).press('Shift+Enter')
  await fieldOf(device).pressSequentially('the choir?')
  expect(await fieldOf(device).inputValue()).toBe('What about\nthe choir?')
  await fieldOf(device).press('Enter')

  const answer = newestOf(device)
  await answer.getByText('sings on Thursdays').waitFor()
  expect(await fieldOf(device).inputValue()).toBe('')
  await answer.getByRole('link', { name: 'Source 1' }).focus()
  await device.keyboard.press('Enter')
  await device.waitForURL('**/note/*')
  await device.goBack()

  await ask(device, 'Zebras?')
  await answer.getByText('“Zebras”').waitFor()
  await fieldOf(device).fill('And who')
  await device.reload()
  await answer.getByText('“Zebras”').waitFor()
  await expect.poll(() => fieldOf(device).inputValue()).toBe('And who')
  await visit(device, '/ask')
  await device
    .getByTestId('recent-conversations')
    .getByText(/^What about the choir/)
    .tap()
  await device.waitForURL('**/chat/*')
  await answer.getByText('“Zebras”').waitFor()
})

test('carries out a request about a note, and undoes it', async () => {
  await saveNote('elias', 'The hose leaks')
  const device = await openHome('elias', 'allowed')
  await device.getByTestId('recent-notes').getByText('The hose leaks').waitFor()
  await visit(device, '/ask')
  await ask(device, 'Make a fendle Garden')
  await newestOf(device).getByTestId('chat-changes').waitFor()

  await fieldOf(device).pressSequentially('File this under Garden @hose')
  await device.getByRole('button', { name: 'Ask about The hose leaks' }).tap()
  await expect.poll(() => fieldOf(device).inputValue()).toBe('File this under Garden')
  expect(await fieldOf(device).evaluate((field) => field.matches(':focus'))).toBe(true)
  await device.getByRole('button', { name: 'Send', exact: true }).tap()
  const receipt = newestOf(device).getByTestId('chat-changes')
  await newestOf(device).getByText('File this under Garden').waitFor()
  await receipt.getByText('Undo', { exact: true }).tap()
  await receipt.getByText('Undone', { exact: true }).waitFor()
  await receipt.getByText('What changed').tap()
  await device.waitForURL('**/settings/librarian*')
})

test('answers each question asked offline exactly once after reconnecting', async () => {
  const device = await openHome('mira', 'allowed')
  await visit(device, '/ask')
  await ask(device, 'Hello')
  await newestOf(device).getByTestId('answer-text').waitFor()

  await device.context().setOffline(true)
  await ask(device, 'First zebra')
  await expect.poll(() => fieldOf(device).inputValue()).toBe('')
  await ask(device, 'Second zebra')
  await device.getByTestId('chat-queued').nth(1).waitFor()
  await expect.poll(() => fieldOf(device).inputValue()).toBe('')
  await device.getByTestId('chat-back').tap()
  await device.context().setOffline(false)

  await visit(device, '/ask')
  await device
    .getByTestId('recent-conversations')
    .getByText(/^Hello/)
    .tap()
  const questions = () => device.getByTestId('chat-turn').allInnerTexts()
  await expect
    .poll(async () => (await questions()).map((words) => words.split('\n')[0]))
    .toEqual(['Second zebra', 'First zebra', 'Hello'])
  await expect.poll(() => device.getByTestId('answer-text').count()).toBe(3)
})

test('keeps the question if AI processing is off, and still opens earlier conversations', async () => {
  const device = await openHome('vera', 'allowed')
  await visit(device, '/ask')
  await ask(device, 'Hello')
  await newestOf(device).getByTestId('answer-text').waitFor()
  const { ask: change } = await otherDevice('vera')
  await change(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'declined' } })

  const personLoaded = device.waitForResponse((answer) => answer.url().endsWith(paths.me.person))
  await device.goto('/ask')
  await personLoaded
  await device.getByTestId('recent-conversations').waitFor()
  await ask(device, 'Zebras?')
  await expectMessage(device, 'Chat needs AI')
  expect(await fieldOf(device).inputValue()).toBe('Zebras?')
  await device
    .getByTestId('recent-conversations')
    .getByText(/^Hello/)
    .tap()
  await newestOf(device).getByTestId('answer-text').waitFor()
})

async function attach(device: Page, name: string, mimeType: string, buffer: Buffer) {
  await device.getByRole('button', { name: 'Attach a file' }).tap()
  const choosing = device.waitForEvent('filechooser')
  await device.getByText('Files', { exact: true }).tap()
  await (await choosing).setFiles({ name, mimeType, buffer })
  await device.getByRole('button', { name: `Remove ${name}` }).waitFor()
}

test('sends a file along with a question', async () => {
  const device = await openHome('otto', 'allowed')
  await visit(device, '/ask')
  const photo = await readFile(join(import.meta.dirname, '../../app/assets/icon.png'))
  const incomplete = photo.subarray(0, photo.length / 2)
  await attach(device, 'sea.png', 'image/png', incomplete)
  await device.getByRole('button', { name: 'Remove sea.png' }).tap()
  await attach(device, 'menu.txt', 'text/plain', Buffer.from('Soup of the day: leek'))
  await ask(device, 'What does it say?')
  await newestOf(device).getByText('Soup of the day: leek').waitFor()
  await newestOf(device).getByText('menu.txt', { exact: true }).waitFor()
  await device.getByRole('button', { name: 'Remove menu.txt' }).waitFor({ state: 'detached' })
})
