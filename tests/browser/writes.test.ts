import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { keepUndoVisible } from './appMessages'
import { makeNote, noteOf, useDevices } from './openDevice'

const TROUBLE_MS = 8000

const { openWritesPage, restartServer } = useDevices()

const press = (page: Page, words: string, verb: string) =>
  noteOf(page, words).getByText(verb, { exact: true }).tap()

async function notesOn(page: Page): Promise<string[]> {
  const rows = await page.getByTestId('note').allInnerTexts()
  return rows.map((row) => row.replace(/\s*(Unpin|Pin)\s+File\s+Delete\s*$/, '')).sort()
}

test('shows changes from one browser in the other', async () => {
  const phone = await openWritesPage('anna')
  const laptop = await openWritesPage('anna')
  await phone.context().setOffline(true)
  await makeNote(phone, 'Milk')
  await makeNote(laptop, 'Bread')
  await press(laptop, 'Bread', 'Pin')
  await phone.context().setOffline(false)
  for (const page of [phone, laptop]) {
    await expect.poll(() => notesOn(page)).toEqual(['Bread\npinned', 'Milk'])
  }
  await keepUndoVisible(phone)
  await press(phone, 'Milk', 'File')
  await noteOf(laptop, 'Milk').getByText('Inbox').waitFor()
  await phone.getByRole('button', { name: 'Undo' }).tap()
  await noteOf(laptop, 'Milk').getByText('Inbox').waitFor({ state: 'detached' })
  await press(laptop, 'Bread', 'Delete')
  await expect.poll(() => notesOn(phone)).toEqual(['Milk'])
})

test('keeps every note on both devices although connections drop, pages reload and the server restarts', async () => {
  const pages = [await openWritesPage('ben'), await openWritesPage('ben')]
  const troubles = [
    (page: Page) => page.context().setOffline(true),
    (page: Page) => page.context().setOffline(false),
    restartServer,
    async (page: Page) => {
      await page.context().setOffline(false)
      await page.reload()
      await page.getByLabel('Words').waitFor()
    },
  ]
  const written: string[] = []
  const end = Date.now() + TROUBLE_MS
  for (let round = 0; Date.now() < end; round++) {
    for (const [device, page] of pages.entries()) {
      const noteText = `Note ${round} of device ${device}`
      await makeNote(page, noteText)
      written.push(noteText)
      await troubles[Math.floor(Math.random() * troubles.length)]?.(page)
    }
  }
  for (const page of pages) await page.context().setOffline(false)
  for (const page of pages) await expect.poll(() => notesOn(page)).toEqual(written.sort())
})
