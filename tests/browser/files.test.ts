import { join } from 'node:path'
import { notes } from '@fendles/core/schema/notes'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { keepUndoVisible } from './appMessages'
import { drag } from './drag'
import { editorOf, noteTextOf, readShownText } from './noteEditor'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice, saveNote } = useDevices()

const PICTURES = ['icon.png', 'splash.png'].map((name) =>
  join(import.meta.dirname, '../../app/assets', name),
)

const HEIC = join(import.meta.dirname, '../../server/files/reading/turned.heic')

const PDF_PAGES = ['3', '4', '5', '6', '7', '8', '9']

const PDF = {
  name: 'lease.pdf',
  mimeType: 'application/pdf',
  buffer: Buffer.from(`%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[${PDF_PAGES.map((id) => `${id} 0 R`).join(' ')}]/Count 7>>endobj
${PDF_PAGES.map((id) => `${id} 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 100]>>endobj`).join('\n')}
trailer<</Root 1 0 R>>
%%EOF`),
}

const DOT =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

const picturesOf = (device: Page) => editorOf(device).getByRole('button', { name: /^Picture/ })
const pdfOf = (device: Page) => editorOf(device).getByRole('button', { name: 'File, lease.pdf' })

async function addFiles(device: Page, from: string, files: string[] | (typeof PDF)[]) {
  await device.getByRole('button', { name: 'Add files' }).tap()
  const chooser = device.waitForEvent('filechooser')
  await device.getByText(from, { exact: true }).tap()
  await (await chooser).setFiles(files)
}

test('shows a note’s files within its text on all devices, and restores a deleted file with “Undo”', async () => {
  const phone = await openHome('lena')
  await visit(phone, '/capture')
  await noteTextOf(phone).pressSequentially('Our place')
  await addFiles(phone, 'Photos and videos', PICTURES)
  await picturesOf(phone).nth(1).tap()
  await phone.getByRole('img', { name: 'splash.png' }).waitFor()
  await phone.getByRole('button', { name: 'Close image viewer' }).tap()
  await phone.getByRole('button', { name: 'Save the note' }).tap()
  await phone.waitForURL('**/note/*')
  await picturesOf(phone).nth(1).waitFor()
  await addFiles(phone, 'Files', [PDF])
  await pdfOf(phone).waitFor()

  const tablet = await openHome('lena')
  const download = tablet.waitForResponse(
    async (response) => (await response.headerValue('content-type')) === 'application/pdf',
  )
  await tablet.goto(new URL(phone.url()).pathname)
  // Documents are downloaded before they are opened, so that they can be read offline.
  await download
  await pdfOf(tablet).tap()
  await tablet.getByLabel('Page 1').waitFor()
  // Search results open a document at the page that contains the words.
  await visit(tablet, `${new URL(tablet.url()).pathname}?page=6`)
  const sixth = tablet.getByLabel('Page 6').last()
  await expect.poll(async () => (await sixth.boundingBox())?.y).toBeLessThan(600)
  await tablet.keyboard.press('ArrowLeft')
  await tablet.getByText('2 of 3').waitFor()
  // If Tab reached the document on the next page, the browser would turn to it.
  for (let tabs = 0; tabs < 8; tabs += 1) await tablet.keyboard.press('Tab')
  await tablet.getByText('2 of 3').waitFor()
  // A double tap zooms in. Changing to another file ends the zoom, so a drag shows the next file.
  await tablet.touchscreen.tap(200, 400)
  await tablet.touchscreen.tap(200, 400)
  await tablet.getByRole('button', { name: 'Previous file' }).tap()
  await tablet.getByText('1 of 3').waitFor()
  await drag(tablet, { from: 400, to: 402, x: 340, toX: 60 })
  await tablet.getByText('2 of 3').waitFor()
  await keepUndoVisible(tablet)
  await tablet.getByRole('button', { name: 'Delete' }).tap()
  const question = tablet.getByRole('alertdialog', { name: 'Delete this file?' })
  await question.getByRole('button', { name: 'Delete' }).tap()
  await expect.poll(() => picturesOf(phone).count()).toBe(1)
  await tablet.getByText('Undo').tap()
  await expect.poll(() => picturesOf(phone).count()).toBe(2)

  // A picture that has been shown once is available without the server.
  await tablet.route('**/attachments', (route) => route.abort())
  const pictures = tablet.getByTestId('file-viewer').locator('img')
  const reloadAndShowPicture = async () => {
    await tablet.reload()
    await tablet.getByLabel('Page 6').last().waitFor()
    await tablet.getByRole('button', { name: 'Previous file' }).tap()
    await expect.poll(() => pictures.evaluateAll(areSomeDrawn)).toBe(true)
  }
  await reloadAndShowPicture()

  // Simulates that the page was closed while the picture was being stored.
  await tablet.unroute('**/attachments')
  await tablet.evaluate(emptyKeptFiles)
  await reloadAndShowPicture()

  await picturesOf(phone).first().tap()
  await phone.getByText('1 of 3').waitFor()
  await phone.getByRole('button', { name: 'Delete' }).tap()
  await phone.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).tap()
  await phone.getByText('1 of 2').waitFor()
})

async function emptyKeptFiles(): Promise<void> {
  const root = await navigator.storage.getDirectory()
  const accounts = await root.getDirectoryHandle('files')
  for await (const account of accounts.values()) {
    if (!(account instanceof FileSystemDirectoryHandle)) continue
    for await (const file of (await account.getDirectoryHandle('attachments')).values()) {
      if (file instanceof FileSystemFileHandle) await (await file.createWritable()).close()
    }
  }
}

test('shows photos of iPhones the right way up, although the browser doesn’t know their format', async () => {
  const phone = await openHome('hana')
  await visit(phone, '/capture')
  await addFiles(phone, 'Photos and videos', [HEIC])
  await picturesOf(phone).tap()
  const photo = phone.getByRole('img', { name: 'turned.heic' })
  // It is stored lying on its side.
  await expect.poll(async () => (await photo.boundingBox())?.width).toBe(393)
  expect((await photo.boundingBox())?.height).toBeLessThan(100)
})

test('puts what is typed after adding photos to an empty note below them', async () => {
  const phone = await openHome('mia')
  await visit(phone, '/capture')
  await noteTextOf(phone).click()
  await addFiles(phone, 'Photos and videos', PICTURES)
  await picturesOf(phone).nth(1).waitFor()
  await phone.keyboard.type('Our plan')
  await expect.poll(() => readShownText(phone)).toBe('\n\nOur plan')
})

test('shows the whole text of a file while it is edited, and keeps what is typed during saving', async () => {
  const phone = await openHome('ida', 'allowed')
  await visit(phone, '/capture')
  const list = { name: 'list.txt', mimeType: 'text/plain', buffer: Buffer.from('Oats') }
  await addFiles(phone, 'Files', [list])
  await editorOf(phone).getByRole('button', { name: 'File, list.txt' }).waitFor()
  await phone.getByRole('button', { name: 'Save the note' }).tap()
  await phone.waitForURL('**/note/*')
  await editorOf(phone).getByRole('button', { name: 'File, list.txt' }).tap()
  await phone.getByRole('button', { name: 'Detected text' }).tap()
  await phone.getByRole('button', { name: 'Edit text' }).tap()

  const text = phone.getByLabel('Text', { exact: true })
  await text.fill('Oats\n'.repeat(9))
  const hidden = () => text.evaluate((field) => field.scrollHeight - field.clientHeight)
  await expect.poll(hidden).toBeLessThanOrEqual(1)
  await text.fill('Oats')
  await text.pressSequentially(', milk')
  const { promise: isTyped, resolve: goOn } = Promise.withResolvers<void>()
  await phone.route('**/attachments/*', async (route) => {
    await isTyped
    await route.continue()
  })
  const saved = phone.waitForResponse('**/attachments/*')
  await phone.getByRole('button', { name: 'Save', exact: true }).tap()
  await text.pressSequentially(', rye')
  goOn()
  await saved
  await phone.getByRole('button', { name: 'Save', exact: true }).tap()
  await phone.getByTestId('file-words').getByText('Oats, milk, rye').waitFor()
})

test('saves a new note only once its picture is stored', async () => {
  const phone = await openHome('ewa')
  await visit(phone, '/capture')
  await noteTextOf(phone).pressSequentially('Sea')
  // Storing a picture takes this long on slow phones. If the app closes before that, the picture is lost.
  await phone.evaluate(() => {
    const { prototype } = FileSystemFileHandle
    const { createWritable } = prototype
    prototype.createWritable = async function (...options) {
      document.body.dataset.picture = 'coming'
      await new Promise((resolve) => setTimeout(resolve, 2000))
      document.body.dataset.picture = 'stored'
      return createWritable.apply(this, options)
    }
  })
  const isPicture = (state: string) => phone.locator(`[data-picture=${state}]`)
  await addFiles(phone, 'Photos and videos', PICTURES.slice(0, 1))
  await isPicture('coming').waitFor()
  await phone.getByRole('button', { name: 'Save the note' }).tap()
  await phone.waitForURL('**/note/*')
  expect(await isPicture('stored').count()).toBe(1)
})

test('loads a missing picture again after a tap', async () => {
  const tablet = await openHome('nils')
  // Block the requests now. The home screen would load the picture as soon as the note arrives.
  await tablet.route('**/attachments', (route) => route.abort())

  const phone = await openHome('nils')
  await visit(phone, '/capture')
  await noteTextOf(phone).pressSequentially('Sea')
  await addFiles(phone, 'Photos and videos', PICTURES.slice(0, 1))
  await picturesOf(phone).locator('img').waitFor()
  await phone.getByRole('button', { name: 'Save the note' }).tap()
  await editorOf(phone).getByRole('button', { name: 'Add to a fendle' }).waitFor()

  await tablet.goto(new URL(phone.url()).pathname)
  await editorOf(tablet).getByText('This picture can’t be shown').waitFor()
  // Browsers still report a network if only the server can't be reached.
  await tablet.route('**/sync/stream*', (route) => route.abort())
  await tablet.reload()
  await editorOf(tablet).getByText('This picture isn’t here yet').waitFor()
  await tablet.unroute('**/attachments')
  await picturesOf(tablet).tap()
  await tablet.getByRole('button', { name: 'Close image viewer' }).tap()
  await picturesOf(tablet).locator('img').waitFor()
})

const paste = (device: Page, type: string, data: string) =>
  noteTextOf(device).evaluate(
    (field, pasted) => {
      const clipboardData = new DataTransfer()
      clipboardData.setData(pasted.type, pasted.data)
      field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }))
    },
    { type, data },
  )

test('inserts pasted and dropped pictures where they belong, and loads nothing from other sites', async () => {
  const phone = await openHome('mira')
  const requested: string[] = []
  phone.on('request', (request) => requested.push(request.url()))
  await visit(phone, '/capture')
  await paste(
    phone,
    'text/html',
    `<p>Two dots: <img alt="there" src="https://elsewhere.test/dot.png">
      <img alt="here" src="data:image/png;base64,${DOT}"> and no more</p>`,
  )
  await phone.keyboard.type('than that')
  await editorOf(phone).getByRole('button', { name: 'Picture, here' }).waitFor()
  await expect
    .poll(() => noteTextOf(phone).innerText())
    .toMatch(/^Two dots: there\s+and no more\s*than that$/)
  await phone.getByRole('button', { name: 'Save the note' }).tap()
  // Only saved notes have this button.
  await editorOf(phone).getByRole('button', { name: 'Add to a fendle' }).waitFor()

  await noteTextOf(phone).evaluate((field, dot) => {
    const dataTransfer = new DataTransfer()
    const bytes = Uint8Array.from(atob(dot), (character) => character.charCodeAt(0))
    dataTransfer.items.add(new File([bytes], 'dot.png', { type: 'image/png' }))
    const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true })
    field.dispatchEvent(drop)
  }, DOT)
  await expect.poll(() => picturesOf(phone).count()).toBe(2)
  // The picture was dropped on the first line, above the pasted one.
  await expect.poll(() => picturesOf(phone).last().getAttribute('aria-label')).toBe('Picture, here')
  await noteTextOf(phone).press('Control+z')
  await expect.poll(() => picturesOf(phone).count()).toBe(1)
  expect(requested.filter((address) => address.includes('elsewhere'))).toEqual([])
  // If a file is dropped outside the text, the browser must not open it.
  const isRefused = await phone.getByRole('button', { name: 'Back' }).evaluate((beside) => {
    const dataTransfer = new DataTransfer()
    dataTransfer.items.add(new File([], 'dot.png'))
    const over = new DragEvent('dragover', { dataTransfer, bubbles: true, cancelable: true })
    return !beside.dispatchEvent(over)
  })
  expect(isRefused).toBe(true)

  // A picture copied into another note becomes a file of that note.
  const link = (await picturesOf(phone).getAttribute('data-href')) ?? ''
  await phone.goto('/capture')
  await paste(phone, 'text/plain', `![again](${link})`)
  await picturesOf(phone).locator('img').waitFor()
  expect(await picturesOf(phone).getAttribute('data-href')).not.toBe(link)

  // A note with nothing but a picture can be saved.
  await phone.getByRole('button', { name: 'Save the note' }).tap()
  await editorOf(phone).getByRole('button', { name: 'Add to a fendle' }).waitFor()
  await phone.reload()
  await picturesOf(phone).locator('img').waitFor()

  const savedPicture = await picturesOf(phone).getAttribute('data-href')
  await paste(phone, 'text/plain', `| Dot |\n| --- |\n| ![small](${savedPicture}) |\n\n`)
  const small = editorOf(phone).getByRole('cell').getByRole('button', { name: 'small' })
  await expect.poll(() => small.locator('img').evaluateAll(areSomeDrawn)).toBe(true)
  await small.tap()
  await phone.getByRole('button', { name: 'Close image viewer' }).waitFor()
})

const areSomeDrawn = (images: (SVGElement | HTMLElement)[]) =>
  images.some((image) => image instanceof HTMLImageElement && image.naturalWidth > 0)

test('text pasted with pictures is part of the note before the pictures are stored', async () => {
  const { note, rows } = await otherDevice('otto')
  const noteId = await note('Old words')
  const phone = await openHome('otto')
  await visit(phone, `/note/${noteId}`)
  const pasteOverAll = async () => {
    await noteTextOf(phone).press('ControlOrMeta+a')
    const picture = `<img alt="dot" src="data:image/png;base64,${DOT}">`
    await paste(phone, 'text/html', `<p>New words ${picture}</p><p>The end</p>`)
  }
  const text = () => readShownText(phone)
  const waitForReload = async () => {
    await phone.reload()
    await noteTextOf(phone).waitFor()
  }

  await pasteOverAll()
  await phone.keyboard.press('ControlOrMeta+z')
  await expect.poll(text).toBe('Old words')
  await waitForReload()
  await expect.poll(text).toBe('Old words')
  expect(await picturesOf(phone).count()).toBe(0)
  expect(await phone.getByRole('button', { name: /^Attached/ }).count()).toBe(0)

  // The page is closed while it still reads the picture.
  await phone.evaluate(() => {
    globalThis.createImageBitmap = () => new Promise(() => {})
  })
  await pasteOverAll()
  await phone.keyboard.type('!')
  await expect.poll(() => rows.find(notes, noteId)?.content).toMatch(/The end!$/)
  await waitForReload()
  await expect.poll(text).toMatch(/^New words .*\n+The end!$/)
  await editorOf(phone).getByRole('button', { name: 'Picture, dot, not uploaded' }).waitFor()
})

test('adds files at the end of a note whose text was only focused, and at the caret once somebody has placed it', async () => {
  const noteId = await saveNote('tara', 'Soup\n\nBread')
  const phone = await openHome('tara')
  await visit(phone, `/note/${noteId}`)
  const text = () => readShownText(phone)
  // As the Tab key does on its way to “Add files”.
  await noteTextOf(phone).focus()
  await addFiles(phone, 'Files', [PDF])
  await expect.poll(text).toMatch(/^Soup\n+Bread\n+PDF/)

  await noteTextOf(phone).press('ControlOrMeta+Home')
  await addFiles(phone, 'Files', [PDF])
  await expect.poll(text).toMatch(/^PDF.*\n+Soup/)
})

test('keeps a table cell above the keyboard, and adds files below the table', async () => {
  const noteId = await saveNote('vera', `${'Goal\n\n'.repeat(9)}| Week |\n| --- |\n| 37 |`)
  const phone = await openHome('vera')
  await visit(phone, `/note/${noteId}`)
  const cell = editorOf(phone).getByRole('cell', { name: '37' })
  await cell.tap()
  // The keyboard covers the rest of the screen.
  await phone.setViewportSize({ width: 393, height: 480 })
  const tools = phone.getByRole('button', { name: 'Add files' })
  const isAbove = async (upper: Locator, lower: Locator) => {
    const [box, below] = await Promise.all([upper.boundingBox(), lower.boundingBox()])
    return box !== null && below !== null && box.y + box.height <= below.y
  }
  await expect.poll(() => isAbove(cell, tools)).toBe(true)

  await addFiles(phone, 'Files', [PDF])
  await expect.poll(() => isAbove(cell, pdfOf(phone))).toBe(true)
  await cell.tap()
  await phone.getByRole('button', { name: 'Save edits' }).tap()
  await phone.getByRole('button', { name: 'More' }).waitFor()
})

test('rejects a video of more than 750 MB', async () => {
  const phone = await openHome('olga')
  await visit(phone, '/capture')
  await noteTextOf(phone).evaluate((field) => {
    const dataTransfer = new DataTransfer()
    const megabyte = new Blob([new Uint8Array(2 ** 20)])
    const film = new File(Array(800).fill(megabyte), 'wedding.mp4', { type: 'video/mp4' })
    dataTransfer.items.add(film)
    const drop = new DragEvent('drop', { dataTransfer, bubbles: true, cancelable: true })
    field.dispatchEvent(drop)
  })
  await phone.getByText('Couldn’t attach that video · it’s over 750 MB').waitFor()
})
