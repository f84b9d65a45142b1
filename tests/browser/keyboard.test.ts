import { newId } from '@fendles/core/ids/recordId'
import type { Locator, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { SEPARATE_EDITOR } from '../../scripts/chromium'
import { fendleOp, noteOp, thingOp } from '../../server/operations/testAccount'
import { expectEditorMessage, expectMessage } from './appMessages'
import { editorOf, expectNoteFocused, noteTextOf, readShownText } from './noteEditor'
import { openApp, PHONE } from './openApp'
import { useDevices } from './openDevice'
import { button } from './signUp'
import { visit } from './visit'

const { openHome, otherDevice, saveNote, signInAddress } = useDevices()

/** More controls than any page of these tests has. */
const MAX_TABS = 60

/** Moves the focus to a control with the Tab key only. */
async function tabTo(page: Page, control: Locator): Promise<void> {
  await control.waitFor()
  const hasFocus = () => control.evaluate((element) => element === document.activeElement)
  for (let tabs = 0; tabs < MAX_TABS && !(await hasFocus()); tabs += 1) {
    await page.keyboard.press('Tab')
  }
  expect(await hasFocus()).toBe(true)
}

async function press(page: Page, control: Locator, key = 'Enter'): Promise<void> {
  await tabTo(page, control)
  await page.keyboard.press(key)
}

/** Expects that nothing covers the control that has the focus. */
async function expectShown(page: Page): Promise<void> {
  const isShown = () =>
    page.locator(':focus').evaluate((control) => {
      const { x, y, width, height } = control.getBoundingClientRect()
      return control.contains(document.elementFromPoint(x + width / 2, y + height / 2))
    })
  await expect.poll(isShown).toBe(true)
}

/** What a screen reader says when a page opens, from the browser's accessibility tree. */
async function readPage(page: Page) {
  const tools = await page.context().newCDPSession(page)
  const { nodes } = await tools.send('Accessibility.getFullAXTree')
  await tools.detach()
  const isFocused = ({ properties = [] }: (typeof nodes)[number]) =>
    properties.some(({ name, value }) => name === 'focused' && value.value === true)
  return {
    title: await page.title(),
    heading: nodes.find(({ ignored, role }) => !ignored && role?.value === 'heading')?.name?.value,
    focus: nodes.findLast(isFocused)?.name?.value,
  }
}

type Expected = { title: string; heading?: unknown; focus: unknown }

const expectPage = (page: Page, expected: Expected) =>
  expect.poll(() => readPage(page)).toEqual(expected)

async function saveTasks(person: string, names: readonly string[]): Promise<void> {
  const { push } = await otherDevice(person)
  for (const name of names) {
    const task = { name, kind: 'task', state: 'open', origin: 'person', dueOn: '2024-03-01' }
    const noteId = newId()
    const taskId = newId()
    await push(noteOp(noteId, { content: name, source: 'text' }), thingOp(taskId, task), {
      entity: 'item_entity',
      entityId: noteId,
      payload: { entityId: taskId },
    })
  }
}

test('says which page has opened, and returns to the control that opened it', async () => {
  await saveNote('vera', 'Soup in the freezer')
  const page = await openHome('vera')
  const note = page.getByTestId('recent-notes').getByRole('link', { name: /^Soup/ })
  const settings = page.getByRole('button', { name: 'Open settings and profile' })
  const tab = (name: string) => page.getByRole('tab', { name, exact: true })
  const home = { title: 'Home, Fendles', heading: expect.stringContaining(',') }
  await expectPage(page, { ...home, focus: 'Home' })

  await press(page, note)
  // The heading is in the editor, which has its own accessibility tree.
  await expectPage(page, { title: 'Soup in the freezer, Fendles', focus: 'Soup in the freezer' })
  await press(page, button(page, 'Back'))
  await expectPage(page, { ...home, focus: expect.stringMatching(/^Soup/) })

  await press(page, settings)
  await expectPage(page, { title: 'Settings, Fendles', heading: 'Settings', focus: 'Settings' })
  await press(page, button(page, 'Back'))
  await expectPage(page, { ...home, focus: 'Open settings and profile' })

  for (const name of ['Tasks', 'Map']) {
    await press(page, tab(name))
    await expectPage(page, { title: `${name}, Fendles`, heading: name, focus: name })
  }
  // Replaces the whole page.
  await press(page, tab('List'))
  await expectPage(page, { title: 'Places, Fendles', heading: 'Places', focus: 'List' })

  await press(page, tab('Home'))
  await press(page, note)
  await press(page, button(page, 'Record a voice note'))
  // The button of the message that AI processing is off.
  await press(page, button(page, 'Open Settings'))
  const name = 'How your data is handled'
  await expectPage(page, { title: `${name}, Fendles`, heading: name, focus: name })
  await page.keyboard.press('PageDown')
  const top = async () => (await button(page, 'Allow AI processing').boundingBox())?.y
  await expect.poll(top).toBeLessThan(0)
})

test('keeps the focused control in view after a message has ended above an open sheet', async () => {
  // Enough that Home scrolls.
  await saveTasks('wes', ['Bake', 'Call', 'Mow', 'Oil', 'Sweep', 'Wash'])
  const { push } = await otherDevice('wes')
  await push(fendleOp(newId(), { name: 'Garden' }))
  const page = await openHome('wes')
  await visit(page, '/tasks')
  await press(page, page.getByRole('checkbox', { name: 'Mark done, Bake' }), 'Space')
  await expectMessage(page, 'Done')
  await press(page, button(page, 'Filter by fendle'))
  // The message has moved above the sheet, and "Undo" ends it there.
  await page.getByRole('dialog').waitFor()
  await page.keyboard.press('Control+z')
  await expectMessage(page, 'Undone')
  await page.getByTestId('app-message').waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  await press(page, page.getByRole('tab', { name: 'Home' }))
  await tabTo(page, button(page, 'See all notes'))
  await expectShown(page)
})

test('Tab goes past the text of a note without changing it, and the browser’s back button returns from there to its row', async () => {
  await saveNote('sam', 'Soup in the freezer')
  const page = await openHome('sam')
  await press(page, page.getByTestId('recent-notes').getByRole('link', { name: /^Soup/ }))
  await tabTo(page, button(page, 'Add files'))
  await page.keyboard.press('Shift+Tab')
  const isInText = () => noteTextOf(page).evaluate((text) => text === document.activeElement)
  expect(await isInText()).toBe(true)
  expect(await readShownText(page)).toBe('Soup in the freezer')
  await page.goBack()
  await expect.poll(() => readPage(page)).toMatchObject({ focus: expect.stringMatching(/^Soup/) })
})

test('moves on to the next open line when a ticked one moves down its list, and to what “Undo” brings back', async () => {
  await saveTasks('otis', ['Bake bread', 'Call Mira', 'Oil the gate'])
  const page = await openHome('otis')
  const expectFocus = (name: string) =>
    expect.poll(async () => (await readPage(page)).focus).toBe(name)

  await visit(page, '/shopping')
  await page.getByTestId('shopping-add').focus()
  for (const name of ['Apples', 'Carrots', 'Leeks', 'Plums', 'Tea']) {
    await page.keyboard.type(name)
    await page.keyboard.press('Enter')
    await expectMessage(page, `Added ${name}`)
  }
  await press(page, page.getByRole('checkbox', { name: 'Carrots' }), 'Space')
  await expectFocus('Leeks')
  await page.keyboard.press('Space')
  await expectFocus('Plums')
  // The ticked lines come next, and a press would untick one.
  await page.keyboard.press('Tab')
  await page.keyboard.press('Tab')
  await expectFocus('Tea')
  // In a low window, the cleared lines push the button out of view when they return.
  await page.setViewportSize({ width: 393, height: 400 })
  await press(page, page.getByRole('button', { name: 'Clear 2 ticked' }))
  // Before that, there is nothing to undo yet.
  await expectMessage(page, 'Cleared')
  await page.keyboard.press('Control+z')
  await expectFocus('Clear 2 ticked')
  await page.setViewportSize(PHONE.viewport)

  await visit(page, '/tasks')
  const first = page.getByRole('checkbox', { name: /^Mark done/ }).first()
  await first.waitFor()
  const [one = '', two = '', three = ''] = await page
    .getByRole('checkbox', { name: /^Mark done/ })
    .evaluateAll((boxes) => boxes.map((box) => box.ariaLabel ?? ''))
  await press(page, first, 'Space')
  await expectFocus(two)
  await page.keyboard.press('Space')
  await expectFocus(three)
  await press(page, page.getByRole('button', { name: /^Undo/ }))
  await expectFocus(two)
  expect(await page.getByRole('checkbox', { name: one }).count()).toBe(0)
})

test('moves to the top of the page when a fendle is deleted, to the selection bar when selecting starts or for its actions, and then back to the rows', async () => {
  const { push } = await otherDevice('ida')
  await push(fendleOp(newId(), { name: 'Garden' }))
  for (const words of ['Tea', 'Rice', 'Bread']) await saveNote('ida', words)
  await saveNote('ida', 'Soup in the freezer')
  const page = await openHome('ida')
  const expectFocus = (name: string) =>
    expect.poll(async () => (await readPage(page)).focus).toBe(name)

  await visit(page, '/fendles')
  await page.getByRole('button', { name: /^Garden/ }).focus()
  await page.keyboard.press('Enter')
  await press(page, page.getByRole('button', { name: /^Open Garden/ }))
  await press(page, button(page, 'More fendle actions'))
  await press(page, button(page, 'Edit fendle'))
  await press(page, button(page, 'Delete fendle'))
  await press(page, button(page, 'Delete'))
  await expectFocus('Fendles')

  await visit(page, '/notes')
  await press(page, button(page, 'More list actions'))
  await press(page, button(page, 'Select items'))
  await expectFocus('Select all shown')
  await press(page, page.getByRole('checkbox', { name: /^Soup/ }), 'Space')
  await page.keyboard.press('Shift+F10')
  await expectFocus('Add to fendle')
  await press(page, button(page, 'Archive notes'))
  await expectMessage(page, 'Archived')
  await expect.poll(async () => (await readPage(page)).focus).toMatch(/^Bread/)
  await page.keyboard.press('Control+z')
  await expectMessage(page, 'Restored')

  await visit(page, '/search')
  await page.getByRole('textbox', { name: 'Search' }).fill('soup')
  await expectMessage(page, '1 result')
  await tabTo(page, page.getByRole('link', { name: /^Soup/ }))
  await page.keyboard.press('Shift+F10')
  await page.getByRole('checkbox', { name: /^Soup/, checked: true }).waitFor()
})

test('selects the last and the first fendle with End and Home, and shows what Tab reaches below the list', async () => {
  const { push } = await otherDevice('emil')
  for (let index = 1; index < 10; index += 1) {
    await push(fendleOp(newId(), { name: `Fendle ${index}`, sortOrder: index }))
  }
  const page = await openHome('emil')
  const expectFocus = (name: RegExp) =>
    expect.poll(async () => (await readPage(page)).focus).toMatch(name)
  await visit(page, '/fendles')
  const first = page.getByRole('button', { name: /^Fendle 1/ })
  await tabTo(page, page.getByTestId('new-fendle'))
  // The list used to return to its selected row.
  await page.waitForTimeout(500)
  await expectShown(page)
  await first.focus()
  await page.keyboard.press('End')
  await expectFocus(/^Fendle 9/)
  await page.keyboard.press('Home')
  await expectFocus(/^Inbox/)
})

test('moves on to the next button when the one that was pressed is disabled', async () => {
  const { push } = await otherDevice('uma')
  const houseId = newId()
  await push(
    fendleOp(houseId, { name: 'House' }),
    fendleOp(newId(), { name: 'Attic', parentId: houseId }),
    fendleOp(newId(), { name: 'Cellar', parentId: houseId }),
  )
  const page = await openHome('uma')
  await visit(page, `/fendles?parentId=${houseId}`)
  await press(page, page.getByRole('button', { name: /^Edit (?:Attic|Cellar)$/ }))
  // Only one of them is enabled, because there are two fendles.
  const step = page.getByRole('button', { name: /^Move (?:up|down)$/, disabled: false })
  const pressed = await step.getAttribute('aria-label')
  await press(page, step)
  const other = pressed === 'Move up' ? 'Move down' : 'Move up'
  await expect.poll(async () => (await readPage(page)).focus).toBe(other)
})

test('stays on a button while its work is running, and says how that ended', async () => {
  const page = await openHome('ugo', 'allowed')
  await visit(page, '/settings/librarian')
  await press(page, button(page, 'Run'))
  await expectMessage(page, 'Finished just now')
  expect((await readPage(page)).focus).toBe('Run')
})

test('says what has happened after writing, ticking, undoing, searching and asking, and when the connection is lost', async () => {
  const page = await openHome('iris', 'allowed')
  await tabTo(page, button(page, 'Add'))
  // Holding the key must not press the button again, which would close the menu.
  for (let times = 0; times < 2; times += 1) await page.keyboard.down('Enter')
  await page.keyboard.up('Enter')
  await press(page, button(page, 'New task'))
  await page.keyboard.type('Water the plants today')
  await page.keyboard.press('Enter')
  await expectMessage(page, 'Saved')
  const box = page.getByTestId('home').getByRole('checkbox', { name: /Water the plants/ })
  await press(page, box, 'Space')
  await expectMessage(page, 'Done')
  await page.keyboard.press('Control+z')
  await expectMessage(page, 'Undone')

  await visit(page, '/tasks')
  await press(page, button(page, 'Add'))
  await press(page, button(page, 'New task'))
  await page.keyboard.type('Feed the cat')
  await page.keyboard.press('Enter')
  await expectMessage(page, 'Saved')
  await press(page, button(page, 'Add'))
  await press(page, button(page, 'New event'))
  await page.keyboard.type('Dentist tomorrow at 3pm')
  await expectMessage(page, '3–4pm')
  await page.keyboard.press('Escape')
  await visit(page, '/')

  await press(page, button(page, 'Search'))
  await page.getByRole('textbox', { name: 'Search' }).waitFor()
  await page.keyboard.type('plants')
  await page.keyboard.press('Enter')
  await expectMessage(page, '1 result')
  expect((await readPage(page)).focus).toBe('Search')
  await press(page, button(page, 'Back'))
  await press(page, button(page, 'Ask'))
  await page.getByTestId('chat-field').waitFor()
  await page.keyboard.type('Zebras?')
  await page.keyboard.press('Enter')
  await expectMessage(page, 'None of your own notes says “zebras”')
  await press(page, button(page, 'Copy response'))
  await expectMessage(page, 'Copied')
  expect((await readPage(page)).focus).toBe('Copy response')

  await page.context().setOffline(true)
  await expectMessage(page, 'You’re offline')
})

/** As if somebody closed a menu as soon as it opened. */
function leaveTextBriefly(): void {
  const text = document.activeElement as HTMLElement
  text.blur()
  text.focus()
}

test('opens the links and dates of a note, and says whether a box is ticked', async () => {
  const planId = await saveNote('lee', 'The plan')
  await saveNote('lee', `Read [it](fendles://note/${planId}) tomorrow\n\n- [ ] Pack`)
  const page = await openHome('lee')
  await press(page, page.getByTestId('recent-notes').getByRole('link', { name: /^Read/ }))
  const linkTo = (name: string) => noteTextOf(page).getByRole('link', { name })
  await linkTo('tomorrow').waitFor()
  await noteTextOf(page).press('ControlOrMeta+End')
  await page.keyboard.press('ControlOrMeta+Enter')
  await expectEditorMessage(page, 'Ticked')

  await noteTextOf(page).press('ControlOrMeta+Home')
  await page.keyboard.press('End')
  await page.keyboard.press('Alt+Enter')
  await button(page, 'Ignore').waitFor()
  await page.keyboard.press('Escape')
  await button(page, 'Ignore').waitFor({ state: 'detached' })
  await expectNoteFocused(page)
  await page.keyboard.press('ControlOrMeta+Home')
  for (const _letter of 'Read i') await page.keyboard.press('ArrowRight')
  await page.keyboard.press('Alt+Enter')
  await page.waitForURL(`**/note/${planId}`)
  await noteTextOf(page).getByText('The plan').waitFor()
  await page.goBack()
  await linkTo('tomorrow').waitFor()
  await expectNoteFocused(page)
  await page.evaluate(leaveTextBriefly)
  await page.keyboard.type('n')
  await expect.poll(() => readShownText(page)).toContain('Read int tomorrow')
})

test('formats selected words, shows each button and field that Tab reaches, and returns to the text', async () => {
  await saveNote('kim', 'Soup in the freezer')
  const page = await openHome('kim')
  await press(page, page.getByTestId('recent-notes').getByRole('link', { name: /^Soup/ }))
  await noteTextOf(page).press('ControlOrMeta+End')
  await page.keyboard.press('ControlOrMeta+Shift+ArrowLeft')
  await page.getByRole('toolbar', { name: 'Note tools' }).waitFor({ state: 'detached' })
  await page.keyboard.press('Escape')
  const tools = page.getByRole('toolbar', { name: 'Selected words' })
  const marked = (mark: string) =>
    noteTextOf(page).locator(mark).getByText('freezer', { exact: true })
  await press(page, tools.getByRole('button', { name: 'Bold' }))
  await marked('.strong').waitFor()
  await press(page, tools.getByRole('button', { name: 'Format', exact: true }))
  const panel = page.getByTestId('format-panel')
  await press(page, panel.getByRole('button', { name: 'Strikethrough' }))
  await marked('.del').waitFor()
  await expectShown(page)
  await press(page, panel.getByRole('button', { name: 'Link', exact: true }))
  await page.getByLabel('Address or note').waitFor()
  await expectShown(page)
  await page.keyboard.press('Escape')
  await press(page, panel.getByRole('button', { name: 'Close' }))
  await panel.waitFor({ state: 'detached' })
  await expectNoteFocused(page)
})

test('goes on writing at the caret after formatting a new line in a low window, and after opening the composer as a page', async () => {
  const page = await openHome('ruth')
  await page.setViewportSize({ width: 800, height: 533 })
  await press(page, button(page, 'Add'))
  await press(page, page.getByTestId('capture-unfurl-note'))
  await expectNoteFocused(page)
  await page.keyboard.press('Escape')
  await press(page, button(page, 'Open as a full page'))
  await expectNoteFocused(page)
  await page.keyboard.type(`${'We met at the allotment. '.repeat(8)}\nSoon\n`)
  await page.keyboard.press('Escape')
  await press(page, button(page, 'Format'))
  await expectNoteFocused(page)
  await press(page, button(page, 'Heading'))
  await expectNoteFocused(page)
  await page.keyboard.type('Jobs')
  await noteTextOf(page).locator('.heading-2').getByText('Jobs', { exact: true }).waitFor()
})

test('Tab leads from a list to the format panel, and indents once something is typed', async () => {
  await saveNote('lena', '- Soup\n- Bread')
  const page = await openHome('lena')
  await press(page, page.getByTestId('recent-notes').getByRole('link', { name: /^Soup/ }))
  await noteTextOf(page).press('ControlOrMeta+End')
  await page.keyboard.press('Escape')
  await press(page, button(page, 'Format'))
  await page.getByTestId('format-panel').waitFor()
  await expectNoteFocused(page)
  await press(page, button(page, 'Numbered list'))
  await noteTextOf(page).press('Enter')
  await page.keyboard.press('Tab')
  await page.keyboard.type('Butter')
  await noteTextOf(page).locator('[aria-level="2"]').getByText('Butter').waitFor()
})

test('on computers, "Show in note" moves the caret there', async () => {
  await saveNote('mona', 'Supermarket')
  const computer = { ...SEPARATE_EDITOR, hasTouch: false, isMobile: false }
  const { page } = await openApp(await signInAddress('mona'), computer)
  await press(page, page.getByTestId('recent-notes').getByRole('link', { name: /^Supermarket/ }))
  await noteTextOf(page).press('ControlOrMeta+End')
  await page.keyboard.type('\n[ ] Milk')
  await page.keyboard.press('Escape')
  await press(page, button(page, 'Show in note, Supermarket'))
  await expectNoteFocused(page)
  await page.keyboard.type('Oat ')
  await expect.poll(() => readShownText(page)).toContain('Oat Milk')
})

test('finds a fendle for a new note as soon as letters are typed, asks before dropping it, and continues in the text', async () => {
  const { push } = await otherDevice('joan')
  await push(fendleOp(newId(), { name: 'Garden' }))
  const page = await openHome('joan')
  await press(page, button(page, 'Add'))
  await press(page, page.getByTestId('capture-unfurl-note'))
  await expectNoteFocused(page)
  await page.keyboard.type('Roses')
  await button(page, 'Choose a fendle').press('Enter')
  const garden = page.locator('[role=dialog]:focus').getByRole('checkbox', { name: /^Garden/ })
  await garden.waitFor()
  await page.keyboard.type('gard')
  await page.keyboard.press('Enter')
  await page.getByRole('checkbox', { name: /^Garden/, checked: true }).waitFor()
  await page.keyboard.press('Escape')
  await press(page, button(page, 'Keep editing'))
  await press(page, button(page, 'Done'))
  await expectNoteFocused(page)
  await button(page, 'Remove the fendle Garden').press('Enter')
  await expectMessage(page, 'Removed Garden')
  await button(page, 'Close the fendle picker').waitFor({ state: 'detached' })
  await page.locator('[aria-label="Choose a fendle"]:focus').waitFor()
})

test('undoes adding a note to a fendle with Ctrl+Z, not what was written before', async () => {
  const { push } = await otherDevice('nora')
  await push(fendleOp(newId(), { name: 'Garden' }))
  await saveNote('nora', 'Roses')
  const page = await openHome('nora')
  await press(page, page.getByTestId('recent-notes').getByRole('link', { name: /^Roses/ }))
  await noteTextOf(page).press('ControlOrMeta+End')
  await page.keyboard.type(' and tulips')
  const tag = (name: string) => editorOf(page).getByRole('button', { name, exact: true })
  await tag('Add to a fendle').press('Enter')
  await press(page, page.getByRole('checkbox', { name: /^Garden/ }), 'Space')
  await press(page, button(page, 'Done'))
  await tag('Garden, fendle').waitFor()
  await editorOf(page).locator('[aria-label="Add to a fendle"]:focus').waitFor()
  await button(page, 'Undo').waitFor()
  await page.keyboard.press('Control+z')
  await tag('Garden, fendle').waitFor({ state: 'detached' })
  expect(await readShownText(page)).toBe('Roses and tulips')
})

test('shows no focus ring to people who tap, even after the first menu since the page was loaded', async () => {
  await saveNote('tess', 'Soup in the freezer')
  const page = await openHome('tess')
  await page.goto('/notes')
  await button(page, 'More list actions').tap()
  await page.getByText('Select items').tap()
  // The menu has closed and returned the focus to the page.
  await page.getByTestId('selection-exit').waitFor()
  await page.locator(':focus').waitFor()
  expect(await page.locator(':focus-visible').count()).toBe(0)
})
