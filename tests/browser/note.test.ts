import { newId } from '@fendles/core/ids/recordId'
import { SYNC_PUSH_MAX_OPS } from '@fendles/core/limits/limits'
import { notes } from '@fendles/core/schema/notes'
import { batchesOf } from '@fendles/core/values/batchesOf'
import type { Page, Route } from 'playwright-core'
import { expect, test } from 'vitest'
import { noteOp } from '../../server/operations/testAccount'
import { keepUndoVisible } from './appMessages'
import { boxAtRest } from './boxAtRest'
import { editorOf, expectNoteFocused, noteTextOf, readShownText, titleOf } from './noteEditor'
import { openApp } from './openApp'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice, saveNote, signInAddress } = useDevices()

async function openNote(device: Page, words: string): Promise<void> {
  await device.getByTestId('recent-notes').getByText(words).first().tap()
  await noteTextOf(device).waitFor()
}

async function type(device: Page, words: string): Promise<void> {
  await noteTextOf(device).focus()
  await device.keyboard.press('ControlOrMeta+End')
  await device.keyboard.type(words)
}

test('opens a note from the home screen, and keeps what is typed', async () => {
  await saveNote('nora', 'Call the plumber')
  const device = await openHome('nora')
  await openNote(device, 'Call the plumber')
  await titleOf(device).focus()
  await device.keyboard.type('Hou')
  // The note's date, which can't be edited.
  await editorOf(device).locator('header p').click()
  await device.keyboard.type('se')
  await device.keyboard.press('ArrowLeft')
  await device.keyboard.press('ArrowDown')
  await device.keyboard.type('Today: ')
  await device.getByRole('button', { name: 'Back' }).tap()

  const card = device.getByTestId('recent-notes')
  await card.getByText('House').waitFor()
  await card.getByText('Today: Call the plumber').tap()
  await expect.poll(() => readShownText(device)).toBe('Today: Call the plumber')
  await titleOf(device).focus()
  await device.keyboard.press('ControlOrMeta+a')
  await device.keyboard.press('Enter')
  await device.keyboard.type('Soon')
  await expect.poll(() => readShownText(device)).toMatch(/^Soon\s+Today: Call the plumber$/)
  await device.getByRole('button', { name: 'Save edits' }).tap()

  await keepUndoVisible(device)
  await device.getByRole('button', { name: 'More' }).tap()
  await device.getByText('Delete note').tap()
  await device.getByRole('button', { name: 'Delete', exact: true }).tap()
  await device.getByText('Nothing saved yet').waitFor()
  await device.getByText('Undo').tap()
  await card.getByText('Today: Call the plumber').waitFor()
})

test('puts a list that is pasted into the title below it', async () => {
  await saveNote('pia', 'Call Tom')
  const device = await openHome('pia')
  await openNote(device, 'Call Tom')
  const tab = await device.context().newPage()
  await tab.setContent('<ul><li>Milk</li><li><b>Eggs</b></li><li>Tea</li></ul>')
  await tab.keyboard.press('ControlOrMeta+a')
  await tab.keyboard.press('ControlOrMeta+c')
  await tab.close()
  await titleOf(device).focus()
  await device.keyboard.type('Shop')
  await device.keyboard.press('ControlOrMeta+v')
  await expect.poll(() => readShownText(device)).toBe('Milk\nEggs\nTea\n\nCall Tom')
  expect(await titleOf(device).textContent()).toBe('Shop')
})

test('opens a long note where reading stopped, and lets the browser search all of it', async () => {
  const ledger = 'The binder kept a ledger. '.repeat(9)
  const chapters = Array.from({ length: 50 }, (_, index) => `## Chapter ${index}\n\n${ledger}`)
  await saveNote('nils', chapters.join('\n\n'))
  const device = await openHome('nils')
  const firstHeading = () =>
    noteTextOf(device).evaluate((text) => {
      const headings = [...text.children].filter((line) => line.textContent?.startsWith('Chapter'))
      const tops = headings.map((line) => [line.textContent, line.getBoundingClientRect().top])
      return tops.find(([, top]) => Number(top) > 0)
    })
  await openNote(device, 'Chapter 0')
  await noteTextOf(device).evaluate(async (text) => {
    for (let count = 0; count < 15; count++) {
      text.closest('.cm-scroller')?.scrollBy(0, 500)
      await new Promise(requestAnimationFrame)
    }
  })
  await boxAtRest(noteTextOf(device))
  const [name, top] = (await firstHeading()) ?? []
  await device.getByRole('button', { name: 'Back' }).tap()
  await openNote(device, 'Chapter 0')
  await expect.poll(firstHeading).toEqual([name, expect.closeTo(Number(top), -2)])

  const chapter = (number: number) => noteTextOf(device).getByText(`Chapter ${number}`)
  // In a real window, the browser's search takes the focus.
  const loseFocus = () => window.dispatchEvent(new Event('blur'))
  expect(await chapter(49).count()).toBe(0)
  await device.keyboard.press('ControlOrMeta+f')
  await device.evaluate(loseFocus)
  await chapter(49).waitFor()
  await type(device, 'The end.')
  await expect.poll(() => chapter(0).count()).toBe(0)
  await device.keyboard.press('ControlOrMeta+f')
  await noteTextOf(device).evaluate(loseFocus)
  await chapter(0).waitFor()
})

test('people go on at their caret after closing a sheet, also in a paragraph taller than the page', async () => {
  await saveNote('olaf', `Long ago, ${'the binder kept a ledger. '.repeat(200)}`)
  const device = await openHome('olaf')
  await openNote(device, 'Long ago')
  await noteTextOf(device).tap({ position: { x: 2, y: 10 } })
  await device.keyboard.type('It was ')
  await device.getByRole('button', { name: 'Format', exact: true }).tap()
  await device.getByRole('button', { name: 'More formatting' }).tap()
  await device.getByText('Highlight').waitFor()
  await device.keyboard.press('Escape')
  await expectNoteFocused(device)
  await device.keyboard.type('so ')
  await expect.poll(() => readShownText(device)).toMatch(/^It was so Long ago/)
})

test('people who scroll away from their caret stay there, also while others write above', async () => {
  const lines = Array.from({ length: 150 }, (_, index) => `Line ${index}.`).join('\n')
  const id = await saveNote('rosa', lines)
  const device = await openHome('rosa')
  await openNote(device, 'Line 0.')
  const scrollTo = (top: number) =>
    noteTextOf(device).evaluate((text, y) => text.closest('.cm-scroller')?.scrollTo(0, y), top)
  const scrolled = () =>
    noteTextOf(device).evaluate((text) => text.closest('.cm-scroller')?.scrollTop)
  // The editor only scrolls to the caret once the size of the page has settled.
  const settled = () => device.waitForTimeout(400)

  await noteTextOf(device).focus()
  await device.keyboard.press('ControlOrMeta+End')
  await expect.poll(scrolled).toBeGreaterThan(2000)
  await scrollTo(0)
  await settled()
  expect(await scrolled()).toBe(0)

  await device.getByRole('button', { name: 'Format', exact: true }).tap()
  await device.getByRole('button', { name: 'More formatting' }).waitFor()
  await scrollTo(1500)
  await device.getByRole('button', { name: 'Close', exact: true }).tap()
  await settled()
  expect(await scrolled()).toBeCloseTo(1500, -2)

  const line = noteTextOf(device).getByText('Line 60.')
  const { y } = await boxAtRest(line)
  const { push } = await otherDevice('rosa')
  await push(noteOp(id, { content: `New.\nNew.\nNew.\n${lines}`, contentBase: lines }))
  await expect.poll(scrolled).toBeGreaterThan(1550)
  expect((await boxAtRest(line)).y).toBeCloseTo(y, -1)
})

test('merges what two devices write in a note, also after one was offline', async () => {
  const id = await saveNote('ines', 'Milk')
  const home = await openHome('ines')
  const away = await openHome('ines')
  await openNote(home, 'Milk')
  await openNote(away, 'Milk')

  await Promise.all([type(home, ' and bread'), type(away, ' and tea')])
  const haveBoth = async (...words: string[]) => {
    const [text, other] = await Promise.all([readShownText(home), readShownText(away)])
    return text === other && words.every((word) => text.includes(word))
  }
  await expect.poll(() => haveBoth(' and bread', ' and tea')).toBe(true)
  await editorOf(home).getByText('ines', { exact: true }).waitFor()

  await away.context().setOffline(true)
  await expect.poll(() => away.evaluate(() => navigator.onLine)).toBe(false)
  await type(away, '\nFrom the train')
  await type(home, '\nFrom the kitchen')
  expect(await readShownText(home)).not.toContain('train')
  await away.context().setOffline(false)
  await expect.poll(() => haveBoth('From the train', 'From the kitchen')).toBe(true)

  const third = await otherDevice('ines')
  await third.push(noteOp(id, { status: 'archived' }))
  await editorOf(home)
    .getByText(/ · Archived$/)
    .waitFor()
})

test('opens a linked note even if the pointer moves during the click, and can undo typing after returning', async () => {
  const trip = await saveNote('lena', 'Night train to Rome')
  await saveNote('lena', `Pack for [the trip](fendles://note/${trip})`)
  const device = await openHome('lena')
  await openNote(device, 'Pack for')
  await noteTextOf(device).focus()
  await device.keyboard.press('ControlOrMeta+a')
  await device.keyboard.press('ArrowLeft')
  await device.keyboard.type('Oops ')
  const link = await boxAtRest(noteTextOf(device).getByText('the trip'))
  const [x, y] = [link.x + 10, link.y + 10]
  await device.mouse.move(x, y)
  await device.mouse.down()
  await device.mouse.move(x + 9, y)
  await device.mouse.up()
  await device.waitForURL(`**/note/${trip}`)
  await noteTextOf(device).getByText('Night train to Rome').waitFor()

  await device.getByRole('button', { name: 'Back' }).tap()
  await expect.poll(() => readShownText(device)).toBe('Oops Pack for the trip')
  await device.getByRole('button', { name: 'More' }).tap()
  await device.getByRole('button', { name: 'Larger text' }).tap()
  await device.keyboard.press('Escape')
  // Retries, because the editor ignores keys while it changes the text size.
  const undo = async () => {
    await noteTextOf(device).press('ControlOrMeta+z')
    return readShownText(device)
  }
  await expect.poll(undo).toBe('Pack for the trip')
})

test.each([
  ['on another site is a link', '![Beach](https://a.example/b.png)', 'https://a.example/b.png'],
  [
    'inside a link opens that',
    '[![Map](https://a.example/b.png)](https://b.example/c)',
    'https://b.example/c',
  ],
])('a picture %s', async (_what, content, address) => {
  await saveNote('ines', content)
  const device = await openHome('ines')
  await device.context().route('https://*.example/*', (route) => route.fulfill({ body: '' }))
  const [name = ''] = /(?<=!\[)\w+/.exec(content) ?? []
  await openNote(device, name)
  const opening = device.context().waitForEvent('page')
  await noteTextOf(device).getByText(name).tap()
  const opened = await opening
  await opened.waitForURL(address)
  await opened.close()
})

test('a note that was emptied by accident can be restored with “Undo” after leaving it, with what others wrote since', async () => {
  const id = await saveNote('greta', '- [ ] Milk\n- [ ] Bread')
  const device = await openHome('greta')
  await visit(device, `/note/${id}`)
  await noteTextOf(device).focus()
  await device.keyboard.press('ControlOrMeta+a')
  await device.keyboard.press('Delete')
  await device.getByRole('button', { name: 'Back' }).tap()

  const { push, rows } = await otherDevice('greta')
  await expect.poll(() => rows.find(notes, id)?.content.trim()).toBe('')
  await push(noteOp(id, { content: 'Call Ana', contentBase: '' }))
  await visit(device, `/note/${id}`)
  await expect.poll(() => readShownText(device)).toContain('Call Ana')
  await noteTextOf(device).press('ControlOrMeta+z')
  for (const words of ['Milk', 'Bread', 'Call Ana'])
    await expect.poll(() => readShownText(device)).toContain(words)
})

test('text stays selected if the pointer leaves it while dragging', async () => {
  await saveNote('vera', 'Paint the fence')
  const device = await openHome('vera')
  await openNote(device, 'Paint the fence')
  const line = await boxAtRest(noteTextOf(device).getByText('Paint the fence'))
  const date = await boxAtRest(editorOf(device).locator('header p'))
  await device.mouse.move(line.x + line.width - 40, line.y + line.height / 2)
  await device.mouse.down()
  await device.mouse.move(date.x + 1, date.y + date.height / 2)
  await device.mouse.up()
  expect(await noteTextOf(device).evaluate(() => String(getSelection()))).toBe('Paint the fence')
})

test('the editor receives no taps or keys while no note is visible', async () => {
  await saveNote('tess', 'Water the basil')
  const device = await openHome('tess')
  // Checks after every change of the page, because the editor loads late.
  await device.addInitScript(() => {
    const counts = { hidden: 0, touchable: 0 }
    const look = () => {
      const layer = document.querySelector('[data-testid=editor-layer]')
      if (layer?.ariaHidden !== 'true') return
      counts.hidden += 1
      if (layer.contains(document.elementFromPoint(innerWidth / 2, innerHeight / 2)))
        counts.touchable += 1
    }
    new MutationObserver(look).observe(document, { subtree: true, childList: true })
    Object.assign(globalThis, { counts })
  })
  await device.goto('/')
  const layer = device.getByTestId('editor-layer')
  await layer.waitFor({ state: 'attached' })
  const card = device.getByTestId('recent-notes').getByText('Water the basil')
  await card.waitFor()
  const counts = await device.evaluate(() => (globalThis as unknown as { counts: object }).counts)
  expect(counts).toEqual({ hidden: expect.any(Number), touchable: 0 })
  expect(counts).not.toEqual({ hidden: 0, touchable: 0 })

  await card.tap()
  await noteTextOf(device).waitFor()
  await device.getByRole('button', { name: 'Back' }).tap()
  const takesTaps = () =>
    layer.evaluate((element) =>
      element.contains(document.elementFromPoint(innerWidth / 2, innerHeight / 2)),
    )
  await expect.poll(takesTaps).toBe(false)
  for (let press = 0; press < 12; press += 1) {
    await device.keyboard.press('Tab')
    expect(await device.evaluate(() => document.activeElement?.tagName)).not.toBe('IFRAME')
  }
})

/** Ends the sync stream after the newest notes, which the server sends before the rest of a large library. */
async function sendNewestNotes(route: Route): Promise<void> {
  const request = route.request()
  const headers = await request.allHeaders()
  const stream = await fetch(request.url(), { method: 'POST', headers, body: request.postData() })
  let body = ''
  for await (const part of stream.body?.pipeThrough(new TextDecoderStream()) ?? []) {
    body += part
    const [newest] = /^(?:.*\n)*?.*"partial_checkpoint_complete".*\n/.exec(body) ?? []
    if (newest) return route.fulfill({ contentType: 'application/x-ndjson', body: newest })
  }
}

test('opens a new note while the rest of a large library is still downloading', async () => {
  const { push } = await otherDevice('vera')
  for (const batch of batchesOf(Array.from({ length: 500 }, newId), SYNC_PUSH_MAX_OPS)) {
    await push(...batch.map((id) => noteOp(id, { content: 'Seed', source: 'text' })))
  }
  const { page } = await openApp('/favicon.ico')
  await page.route('**/sync-engine/**', (route) => route.abort())
  await page.route('**/sync/stream', sendNewestNotes, { times: 1 })
  await page.goto(await signInAddress('vera'))
  await openNote(page, 'Seed')
  expect(await readShownText(page)).toBe('Seed')
})
