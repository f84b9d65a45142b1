import { paths } from '@fendles/core/wire/paths'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openTestConversation } from '../../server/chat/testConversation'
import { expectMessage } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { drag } from './drag'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice, saveNote } = useDevices()

async function askEach(name: string, questions: string[]): Promise<void> {
  const person = await otherDevice(name)
  await person.ask(paths.me.person, { method: 'PATCH', body: { thirdPartyAiConsent: 'allowed' } })
  for (const question of questions) await (await openTestConversation(person)).ask(question)
}

const list = (device: Page) => device.getByTestId('chat-history')
const row = (device: Page, title: string) => list(device).getByRole('button', { name: title })

test('finds a conversation by a word, and deletes it by touch, mouse and keyboard', async () => {
  await askEach('nora', ['Where is the ladder?', 'Who lends a boat?', 'Zebras?'])
  const device = await openHome('nora', 'allowed')
  await device.getByRole('button', { name: 'Ask', exact: true }).tap()
  await device.getByRole('button', { name: 'All conversations' }).tap()
  await list(device).getByText('Today').waitFor()
  await device.getByTestId('chat-history-search').fill(' LADDER ')
  await row(device, 'Who lends a boat?').waitFor({ state: 'detached' })

  const ladder = row(device, 'Where is the ladder?')
  const deleteButton = () => device.getByRole('button', { name: 'Delete', exact: true })
  const undo = () => device.getByRole('button', { name: 'Undo' })
  const deletes = {
    async touch() {
      const { y, height } = await boxAtRest(ladder)
      const middle = y + height / 2
      await drag(device, { from: middle, to: middle, x: 300, toX: 120 })
    },
    async mouse() {
      await ladder.click({ button: 'right' })
      await deleteButton().click()
    },
    async keyboard() {
      await ladder.focus()
      await device.keyboard.press('Shift+F10')
      await device.locator('button:focus', { hasText: 'Delete' }).waitFor()
      await device.keyboard.press('Enter')
    },
  }
  for (const remove of Object.values(deletes)) {
    await remove()
    await list(device).getByText('No chats found').waitFor()
    await undo().tap()
    await ladder.waitFor()
  }

  await deletes.mouse()
  await expectMessage(device, 'Chat deleted')
  await device.getByRole('button', { name: 'Clear' }).tap()
  // The search field keeps the focus, because people type the next word right away.
  await device.locator('input:focus').waitFor()
  await row(device, 'Who lends a boat?').tap()
  await device.waitForURL('**/chat/*')
  await device.getByTestId('chat-turn').getByText('Who lends a boat?').waitFor()
  const { ask } = await otherDevice('nora')
  const titles = async () => {
    const { threads } = await (await ask(paths.chat.threads)).json()
    return threads.map(({ title }: { title: string }) => title)
  }
  await expect.poll(titles).toEqual(['Zebras?', 'Who lends a boat?'])
})

test('starts a first chat from the empty history, and offers to continue it', async () => {
  const device = await openHome('elias', 'allowed')
  await visit(device, '/chat/history')
  await list(device).getByText('No chats yet').waitFor()
  await device.getByTestId('empty-state-action').tap()
  await device.waitForURL('**/chat')
  await device.getByTestId('chat-field').fill('Hello')
  await device.getByTestId('chat-field').press('Enter')
  await device.getByTestId('answer-text').waitFor()
  await device.getByTestId('chat-back').tap()

  await row(device, 'Hello').waitFor()
  await device.getByRole('button', { name: 'New chat' }).tap()
  await device.getByTestId('chat-continue').getByText('Hello').waitFor()
})

test('says that the list of chats couldn’t be loaded, and offers a retry', async () => {
  await askEach('mira', ['Zebras?'])
  const device = await openHome('mira', 'allowed')
  await device.route('**/v1/chat/threads', (route) => route.abort())
  await device.getByRole('button', { name: 'Ask', exact: true }).tap()
  await device.getByRole('button', { name: 'All conversations' }).tap()
  await list(device).getByText('Couldn’t read your chats').waitFor()
  await device.unroute('**/v1/chat/threads')
  await device.getByRole('button', { name: 'Try again' }).tap()
  await row(device, 'Zebras?').waitFor()
})

test('finds a conversation in the search, and asks about a note from the note’s menu', async () => {
  const noteId = await saveNote('vera', 'The hose leaks')
  await askEach('vera', ['Who mends a hose?'])
  const device = await openHome('vera', 'allowed')
  // Wait until the note has been downloaded. Otherwise its page would be redrawn later, which closes the menu.
  await device.getByText('The hose leaks').first().waitFor()
  await visit(device, '/search')
  await device.getByTestId('search-field').fill('mends')
  await device.getByText('Chats · 1').waitFor()
  await device.getByRole('link', { name: /^Who mends a hose/ }).tap()
  await device.waitForURL('**/chat/*')

  await visit(device, `/note/${noteId}`)
  await device.getByRole('button', { name: 'More', exact: true }).last().tap()
  await device.getByTestId('note-more').getByText('Ask about this note').tap()
  await device.getByRole('button', { name: /^Remove/ }).waitFor()
  await device.getByTestId('chat-field').fill('Leaks?')
  await device.getByTestId('chat-field').press('Enter')
  await device.getByTestId('answer-text').getByText('The hose leaks').first().waitFor()
})

test('keeps a question asked offline when its conversation is deleted on another device', async () => {
  await askEach('otto', ['Hello'])
  const device = await openHome('otto', 'allowed')
  await visit(device, '/chat/history')
  await row(device, 'Hello').tap()
  await device.getByTestId('answer-text').waitFor()
  await device.context().setOffline(true)
  await device.getByTestId('chat-field').fill('Where is the ladder?')
  await device.getByTestId('chat-field').press('Enter')
  await device.getByTestId('chat-queued').waitFor()
  const { ask } = await otherDevice('otto')
  const id = new URL(device.url()).pathname.split('/').at(-1) ?? ''
  await ask(paths.chat.thread(id), { method: 'DELETE' })
  await device.context().setOffline(false)

  await device.getByRole('button', { name: 'Go to your question' }).tap()
  await device.getByRole('button', { name: 'Ask in a new chat' }).tap()
  await device.waitForURL(/\/chat\/(?!history)/)
  await device.getByTestId('answer-text').waitFor()
  await device.getByTestId('chat-turn').getByText('Where is the ladder?').waitFor()
  await visit(device, '/chat/history')
  await row(device, 'Where is the ladder?').waitFor()
  await device.getByTestId('stranded-questions').waitFor({ state: 'detached' })
})
