import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { expectNoteFocused, noteTextOf } from './noteEditor'
import { openApp } from './openApp'
import { useDevices } from './openDevice'
import { isHomeAddress, signIn, signUp } from './signUp'
import { untilStored } from './storedState'
import { visit } from './visit'

const { openHome } = useDevices()

const cardsOf = (device: Page, words: string) =>
  device.getByTestId('recent-notes').getByText(words, { exact: true })

async function tapNewNote(device: Page): Promise<void> {
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByTestId('capture-unfurl-note').tap()
}

async function compose(device: Page): Promise<void> {
  await tapNewNote(device)
  await expectNoteFocused(device)
}

/** Moves the focus from the note to its screen, whose buttons can then be reached with Tab. */
async function leaveText(device: Page): Promise<void> {
  await device.keyboard.press('Escape')
  await device.waitForFunction(() => document.activeElement === document.body)
}

async function isTextAlignedWithChips(device: Page): Promise<boolean> {
  const chip = device.getByRole('button', { name: 'Choose a fendle' })
  const [text, below] = await Promise.all([noteTextOf(device).boundingBox(), chip.boundingBox()])
  return text !== null && below !== null && Math.abs(text.x - below.x) < 20
}

async function killAndReopen(device: Page): Promise<Page> {
  const context = device.context()
  await device.close()
  const next = await context.newPage()
  await next.goto('/')
  return next
}

test('keeps an unfinished note until it is discarded', async () => {
  let device = await openHome('nora')
  await compose(device)
  // The cursor must not move up into the title, which the sheet hides.
  await device.keyboard.press('Backspace')
  await device.keyboard.type('Buy')
  const picker = device.getByRole('button', { name: 'Close the fendle picker' })
  await device.getByRole('button', { name: 'Choose a fendle' }).tap()
  await picker.waitFor()
  await device.keyboard.press('Escape')
  await picker.waitFor({ state: 'detached' })
  await device.keyboard.type(' ripe')
  await leaveText(device)
  await device.keyboard.press('Escape')
  await compose(device)
  await device.keyboard.type(' plums')
  await untilStored(device, 'Buy ripe plums')

  device = await killAndReopen(device)
  await compose(device)
  await device.keyboard.type(' today')
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Buy ripe plums today')

  await device.getByTestId('composer-discard').tap()
  const question = device.getByRole('alertdialog', { name: 'Discard this note?' })
  await question.getByText('Cancel').tap()
  expect(await noteTextOf(device).innerText()).toBe('Buy ripe plums today')
  await device.getByTestId('composer-discard').tap()
  await question.getByText('Discard', { exact: true }).tap()
  await expect.poll(() => noteTextOf(device).isVisible()).toBe(false)
  await compose(device)
  expect(await noteTextOf(device).innerText()).not.toContain('plums')
  await device.getByText('Nothing saved yet').waitFor()
})

test('screen readers find only the editor in the sheet, with its headings and lists', async () => {
  const device = await openHome('vera')
  await compose(device)
  await device.keyboard.type('## Market')
  await device.keyboard.press('Enter')
  await device.keyboard.type('- Plums')
  const sheet = device.getByRole('dialog', { name: 'New note' })
  expect(await sheet.getByRole('textbox').count()).toBe(0)
  const text = sheet.frameLocator('iframe').getByRole('textbox', { name: 'Note', exact: true })
  await text.getByRole('heading', { name: 'Market', level: 2 }).waitFor()
  await text.getByRole('list').getByRole('listitem').getByText('Plums').waitFor()
})

test('continues a new note after another window had the library open', async () => {
  const device = await openHome('olga')
  await compose(device)
  await device.keyboard.type('Letter')
  const other = await device.context().newPage()
  await other.goto(device.url())
  await other.getByRole('button', { name: 'Use it here' }).click()
  await other.getByTestId('home').waitFor()
  await other.close()

  await device.getByRole('button', { name: 'Use it here' }).click()
  // The page already contains the text, but hides it until the library is open again.
  await device.getByTestId('composer-send').waitFor()
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Letter')
  await noteTextOf(device).press('ControlOrMeta+End')
  await device.keyboard.type(' to mum')
  await device.getByTestId('composer-send').tap()
  await cardsOf(device, 'Letter to mum').waitFor()
})

test('immediately shows a note that was saved offline, and sends it only once', async () => {
  const device = await openHome('ines')
  await compose(device)
  await device.context().setOffline(true)
  await device.keyboard.type('Party')
  await device.keyboard.press('Enter')
  await device.keyboard.type('- [ ] Balloons')
  await leaveText(device)
  const save = device.getByRole('button', { name: 'Save the note' })
  await expect
    .poll(async () => {
      await device.keyboard.press('Tab')
      return save.evaluate((button) => button.matches(':focus'))
    })
    .toBe(true)
  await device.keyboard.press('Enter')
  await expectMessage(device, 'Saved')
  await cardsOf(device, 'Party').waitFor()
  await device.context().setOffline(false)

  const other = await openHome('ines')
  await cardsOf(other, 'Balloons').waitFor()
  expect(await cardsOf(other, 'Party').count()).toBe(1)
})

test('expands the sheet of a new note to a full page, which becomes the note’s own page after saving', async () => {
  const device = await openHome('emil')
  await compose(device)
  await device.keyboard.type('200 g of flour')
  const { width, height } = device.viewportSize() ?? { width: 0, height: 0 }
  // At 1200 and 800 pixels, the sheet is equally wide, but not in the same place.
  for (const wide of [1200, 800, width]) {
    await device.setViewportSize({ width: wide, height })
    await expect.poll(() => isTextAlignedWithChips(device)).toBe(true)
  }
  await device.getByRole('button', { name: 'Open as a full page' }).tap()
  await device.keyboard.type(', sifted')
  await device.keyboard.press('Home')
  await device.keyboard.press('Shift+Tab')
  await device.keyboard.type('Pancakes')
  await device.getByTestId('composer-send').waitFor({ state: 'detached' })
  await device.getByRole('button', { name: 'Save the note' }).tap()
  await device.waitForURL('**/note/*')
  await expect.poll(() => noteTextOf(device).innerText()).toBe('200 g of flour, sifted')

  await device.getByRole('button', { name: 'Back' }).tap()
  await cardsOf(device, 'Pancakes').waitFor()
  await cardsOf(device, '200 g of flour, sifted').waitFor()
})

test('saves a new note when its page is closed', async () => {
  const device = await openHome('lena')
  await visit(device, '/capture')
  await expectNoteFocused(device)
  await device.keyboard.type('Water the plants')
  await device.getByRole('button', { name: 'Back' }).tap()
  await cardsOf(device, 'Water the plants').waitFor()
})

test('lets a new person write a checklist and continue it on two devices', async () => {
  const { page: phone } = await openApp()
  await signUp(phone, 'mira@example.test')
  await compose(phone)
  await phone.keyboard.type('Party')
  await phone.keyboard.press('Enter')
  await phone.keyboard.type('- [ ] Balloons')
  await phone.getByRole('button', { name: 'Save the note' }).tap()
  await expectMessage(phone, 'Saved')
  await cardsOf(phone, 'Party').tap()

  const { page: tablet } = await openApp()
  await signIn(tablet, 'mira@example.test')
  await tablet.waitForURL(isHomeAddress)
  await cardsOf(tablet, 'Party').tap()
  const writeAtEnd = async (device: Page, words: string) => {
    await noteTextOf(device).focus()
    await device.keyboard.press('ControlOrMeta+End')
    await device.keyboard.type(words)
  }
  await Promise.all([writeAtEnd(phone, ' red'), writeAtEnd(tablet, ' blue')])
  for (const device of [phone, tablet]) {
    await expect.poll(() => noteTextOf(device).innerText()).toMatch(/Balloons.* red/s)
    await expect.poll(() => noteTextOf(device).innerText()).toMatch(/Balloons.* blue/s)
  }
})

test('keeps letters typed before the editor has loaded', async () => {
  const device = await openHome('otto')
  const loadEditor = await openNoteWithoutEditor(device)
  await device.keyboard.type('Buy plumx')
  await device.keyboard.press('Backspace')
  await device.keyboard.type('s and')
  loadEditor()
  await expectNoteFocused(device)
  await device.keyboard.type(' pears')
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Buy plums and pears')
})

test('typed formatting works even if its first letters reach the editor last', async () => {
  const device = await openHome('nina')
  await compose(device)
  await device.keyboard.type('plums** soon')
  await device.locator('textarea[aria-label="New note"]').focus()
  await device.keyboard.type('Buy **')
  await noteTextOf(device).focus()
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Buy plums soon')
})

test('a typed link works even if its first letter only reaches the app', async () => {
  const device = await openHome('nils')
  await compose(device)
  await device.keyboard.type('plums](https://plums.example) soon')
  const frame = device.locator('[data-testid=editor-layer] iframe')
  await frame.dispatchEvent('keypress', { key: '[', charCode: 91 })
  await expect.poll(() => noteTextOf(device).innerText()).toBe('plums soon')
})

test('text pasted before the editor has loaded gets its formatting', async () => {
  const device = await openHome('uma')
  await device.addInitScript(ignoreGivenClipboard)
  const website = await device.context().newPage()
  await website.setContent('<ul><li>Plums</li><li>Pears</li></ul>')
  await website.keyboard.press('ControlOrMeta+a')
  await website.keyboard.press('ControlOrMeta+c')
  await website.close()

  const loadEditor = await openNoteWithoutEditor(device)
  await device.keyboard.type('Buy')
  await device.keyboard.press('Enter')
  await device.keyboard.press('ControlOrMeta+v')
  loadEditor()
  await expectNoteFocused(device)
  await device.keyboard.type(' and figs')
  const items = noteTextOf(device).getByRole('listitem')
  await expect.poll(() => items.allInnerTexts()).toEqual(['Plums', 'Pears and figs'])
})

/** As in Firefox, events that a page makes itself don't get the `clipboardData` that it passes. */
function ignoreGivenClipboard(): void {
  window.ClipboardEvent = class extends ClipboardEvent {
    constructor(type: string, options?: ClipboardEventInit) {
      super(type, { ...options, clipboardData: new DataTransfer() })
    }
  }
}

/** Opens a new note, but the editor page only loads once the returned function is called. */
async function openNoteWithoutEditor(device: Page): Promise<() => void> {
  const { promise, resolve } = Promise.withResolvers<void>()
  await device.route(/editor.*\.html/, async (route) => {
    await promise
    await route.continue()
  })
  await visit(device, '/')
  await tapNewNote(device)
  await device.getByRole('button', { name: 'Open as a full page' }).waitFor()
  return resolve
}

test('keeps the order of letters typed while the editor is loading', async () => {
  const device = await openHome('paul')
  const text = 'Buy plums and pears for the cake on Saturday, and call Anna about the tent.'
  for (const _ of [1, 2, 3]) {
    await visit(device, '/')
    await tapNewNote(device)
    await device.keyboard.type(text, { delay: 20 })
    await expect.poll(() => noteTextOf(device).innerText()).toBe(text)
    await device.getByTestId('composer-discard').tap()
    await device
      .getByRole('alertdialog', { name: 'Discard this note?' })
      .getByText('Discard', { exact: true })
      .tap()
    await device.getByTestId('new-note').waitFor({ state: 'detached' })
  }
})

test('the browser’s Back button closes only the sheet, and a closing sheet doesn’t block taps', async () => {
  const device = await openHome('vera')
  // Wait for the editor's frame. Chromium loses a history entry that is added while a frame is loading.
  await expect
    .poll(() => device.frames().some((frame) => frame.url().startsWith('blob:')))
    .toBe(true)
  await device.getByRole('tab', { name: 'Tasks' }).tap()
  await device.waitForURL('**/tasks')
  await compose(device)
  await device.keyboard.type('Bread')
  // It is possible to type before the sheet has finished opening, but its buttons only work after that.
  await device.getByTestId('composer-send').tap({ trial: true })
  await device.goBack()
  await device.getByTestId('composer-send').waitFor({ state: 'detached' })
  // Going back has changed the address, so the app has to restore it.
  await device.waitForURL('**/tasks')

  await device.goBack()
  await device.getByText('Nothing saved yet').waitFor()
  await compose(device)
  const tab = await device.getByRole('tab', { name: 'Tasks', includeHidden: true }).boundingBox()
  await device.getByRole('button', { name: 'Save the note' }).tap()
  // Tap while the sheet is fading out.
  await device.touchscreen.tap((tab?.x ?? 0) + 10, (tab?.y ?? 0) + 10)
  await device.waitForURL('**/tasks')
  await device.goBack()
  await cardsOf(device, 'Bread').waitFor()
})
