import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { createAttachmentUploadResponseSchema } from '@fendles/core/wire/uploads'
import type { Page } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { pdfOf } from '../../server/files/reading/testFiles'
import { startTestSite, type TestSite } from '../../server/links/testSite'
import { noteOp, type TestAccount } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'
import { visit } from './visit'

let site: TestSite
beforeAll(async () => {
  site = await startTestSite()
})
afterAll(() => site.stop())
const { openHome, otherDevice } = useDevices(() => ({ ownSites: [site.origin] }))

const paragraphs = Array.from(
  { length: 60 },
  (_, index) =>
    `<p>Part ${index + 1}. ${'The tide comes in and goes out again, and nobody asks it to. '.repeat(4)}</p>`,
)
const ARTICLE = `<title>What the tide leaves</title><meta property="og:type" content="article">
  <article>${paragraphs.join('')}</article>`

const page = (device: Page) => device.getByTestId('thing-page').last()
const list = (device: Page) => device.getByTestId('thing-list').last()

const partInView = (device: Page) =>
  device.evaluate(() => {
    const parts = [...document.querySelectorAll('[data-testid=article-text] [dir=auto]')]
    return parts.find((part) => part.getBoundingClientRect().bottom > 100)?.textContent?.slice(0, 8)
  })

test('opens a long article offline where reading stopped, marks it as read, and removes it', async () => {
  site.pages.set('/tide', ARTICLE)
  const device = await openHome('ida', 'allowed')
  const ida = await otherDevice('ida')
  await ida.push(noteOp(newId(), { content: `${site.origin}/tide`, source: 'text' }))
  await visit(device, '/library/articles')
  const row = list(device).getByText('What the tide leaves')
  await row.tap()
  const middle = page(device).getByText('Part 30.')
  await middle.waitFor()
  await device.getByTestId('frame-back').last().tap()
  await page(device).waitFor({ state: 'detached' })

  // Reload, so that the article can only come from the device's storage. Wait for the new address first.
  await device.waitForURL('/library/articles')
  await device.reload()
  await row.waitFor()
  await device.context().setOffline(true)
  await row.tap()
  await middle.evaluate((part) => part.scrollIntoView())
  const progress = page(device).getByRole('progressbar')
  await expect
    .poll(async () => Number(await progress.getAttribute('aria-valuenow')))
    .toBeGreaterThan(40)
  const part = await partInView(device)
  await device.getByTestId('frame-back').last().tap()
  await page(device).waitFor({ state: 'detached' })
  await row.tap()
  await expect.poll(() => partInView(device)).toBe(part)

  await page(device).getByTestId('article-read').tap()
  await page(device)
    .getByText(/· Read$/)
    .waitFor()
  await keepUndoVisible(device)
  await page(device).getByTestId('thing-more').tap()
  await device.getByTestId('thing-menu-notAnArticle').tap()
  await device.getByText('Remove the article “What the tide leaves”?').waitFor()
  await device.getByTestId('delete-thing-commit').tap()
  await row.waitFor({ state: 'detached' })
  await device.getByTestId('app-message').getByText('Undo').tap()
  await expectMessage(device, 'The article is back')
  await row.waitFor()
})

test('copies a PDF’s text from the list of files, opens its note, and deletes the note', async () => {
  const device = await openHome('ben', 'allowed')
  await device.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  const ben = await otherDevice('ben')
  const noteId = newId()
  await ben.push(noteOp(noteId, { content: 'Papers of the boathouse', source: 'text' }))
  await addPdf(ben, noteId)

  await visit(device, '/library/files')
  await device.getByTestId('files').getByText('Papers of the boathouse').tap()
  const sheet = device.getByTestId('file-sheet')
  await sheet.getByText('Lease until spring').waitFor()
  await sheet.getByTestId('file-copy').tap()
  await expectMessage(device, 'Text copied')
  expect(await device.evaluate(() => navigator.clipboard.readText())).toContain(
    'Lease until spring',
  )

  await sheet.getByTestId('file-open').tap()
  await device.getByTestId('attachment-viewer-pdf').waitFor()
  await device.getByRole('button', { name: 'Close image viewer' }).tap()
  await device.getByTestId('files').getByText('lease.pdf').tap()
  await sheet.getByTestId('file-note').tap()
  await expect.poll(() => noteTextOf(device).innerText()).toContain('Papers of the boathouse')

  // Selecting a file selects its note, and therefore all files of the note.
  await addPdf(ben, noteId)
  await visit(device, '/library/files')
  await device.getByText('2 files').waitFor()
  await keepUndoVisible(device)
  await device.getByRole('button', { name: 'More list actions' }).tap()
  await device.getByText('Select items').tap()
  await device.getByRole('checkbox').first().tap()
  await expect.poll(() => device.getByRole('checkbox', { checked: true }).count()).toBe(2)
  await device.getByTestId('selection-verb-Delete notes').tap()
  const question = device.getByRole('alertdialog', { name: 'Delete notes (1)?' })
  await question.getByRole('button', { name: 'Delete notes' }).tap()
  await device.getByText('No files yet').waitFor()
  await device.getByTestId('app-message').getByText('Undo').tap()
  await device.getByText('2 files').waitFor()
})

async function addPdf({ ask }: TestAccount, noteId: NoteId): Promise<void> {
  const bytes = pdfOf({ text: 'Lease until spring', scan: 'Signed' })
  const file = { id: newId(), kind: 'pdf', mime: 'application/pdf', filename: 'lease.pdf' }
  const body = { ...file, byteSize: bytes.length, inline: false, addedAt: new Date().toISOString() }
  const answer = await ask(paths.files.upload(noteId), { method: 'POST', body })
  const { uploadUrl = '' } = createAttachmentUploadResponseSchema.parse(await answer.json())
  await fetch(uploadUrl, { method: 'PUT', body: Uint8Array.from(bytes) })
}
