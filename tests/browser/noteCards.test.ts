import { expect, test } from 'vitest'
import { sampleNoteId } from '../../server/sample/sampleOperations'
import { drag } from './drag'
import { noteTextOf } from './noteEditor'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

async function openNote() {
  const device = await openSample()
  await device.getByTestId('recent-notes').waitFor()
  await visit(device, `/note/${sampleNoteId('book circle')}`)
  const noteText = noteTextOf(device)
  await noteText.getByText('Questions:').waitFor()
  return {
    device,
    noteText,
    openCards: device.getByRole('button', { name: 'Open the cards' }),
  }
}

test('pulls the cards up over a note, and hides them while the person writes', async () => {
  const { device, noteText, openCards } = await openNote()
  const cardsTop = async () =>
    Math.round((await device.getByTestId('rail-grab').boundingBox())?.y ?? 0)
  // Wait until the cards have stopped moving.
  await openCards.click({ trial: true })
  const closedTop = await cardsTop()

  await drag(device, { from: closedTop + 10, to: 420 })
  await device.getByRole('button', { name: 'Close the cards' }).waitFor()
  await drag(device, { from: 600, to: 600, x: 340, toX: 60 })
  const place = device.getByRole('button', { name: 'Café Lykta' })
  await expect.poll(async () => (await place.boundingBox())?.x).toBeLessThan(20)

  // When the cards fill the screen, the card with the café fits without scrolling.
  await drag(device, { from: (await cardsTop()) + 10, to: 20 })
  const hiddenHeight = () =>
    place.evaluate((row) => {
      let page: Element | null = row
      while (page && getComputedStyle(page).overflowY !== 'auto') page = page.parentElement
      return page && page.scrollHeight - page.clientHeight
    })
  await expect.poll(hiddenHeight).toBe(0)
  await device.getByRole('button', { name: 'Close the cards' }).tap()
  await expect.poll(cardsTop).toBe(closedTop)
  await openCards.tap()

  await device
    .getByRole('button', { name: 'Back to the note' })
    .tap({ position: { x: 150, y: 100 } })
  await expect.poll(cardsTop).toBe(closedTop)
  await noteText.getByText('Questions:').tap()
  await expect.poll(cardsTop).toBeGreaterThanOrEqual(852)
  await device.setViewportSize({ width: 393, height: 1000 })
  await expect.poll(cardsTop).toBeGreaterThanOrEqual(1000)
  await device.setViewportSize({ width: 393, height: 852 })
  await device.keyboard.press('End')
  await device.keyboard.type(' three')
  await device.getByRole('button', { name: 'Save edits' }).tap()
  await noteText.getByText('Questions: three').waitFor()
  await expect.poll(cardsTop).toBe(closedTop)
})

test('the closed cards begin with the first one, even if it was read last', async () => {
  const device = await openSample()
  await device.getByTestId('recent-notes').waitFor()
  await visit(device, `/note/${sampleNoteId('seedlings')}`)
  const tabs = device.getByRole('tab')
  await tabs.nth(2).waitFor()
  // Wait until the cards have stopped moving.
  await device.getByRole('button', { name: 'Open the cards' }).click({ trial: true })
  expect(await tabs.first().getAttribute('aria-selected')).toBe('true')
})

test('Tab leads from the bar to the text, then to the tools, and only then to the cards, which close on the way back', async () => {
  const { device, openCards } = await openNote()
  await openCards.click({ trial: true })
  const pressTab = async (key = 'Tab') => {
    await device.keyboard.press(key)
    return device.evaluate(() => {
      const { activeElement } = document
      return activeElement?.ariaLabel ?? activeElement?.getAttribute('title')
    })
  }
  expect([await pressTab(), await pressTab(), await pressTab()]).toEqual(['Back', 'More', 'Note'])
  await device.keyboard.press('Escape')
  await device.waitForFunction(() => document.activeElement === document.body)
  expect(await pressTab()).toBe('Add files')

  const closeCards = device.getByRole('button', { name: 'Close the cards' })
  while (!(await closeCards.isVisible())) await pressTab()
  await expect.poll(() => pressTab('Shift+Tab')).toBe('Add files')
  await openCards.waitFor()
})

test('adds the name of a thing to the note’s text, and removes the thing from the cards', async () => {
  const { device, noteText, openCards } = await openNote()
  const cafe = device.getByRole('button', { name: /^Café Lykta/ })
  const tab = device.getByRole('tab', { name: '1 place' })
  await openCards.tap()
  await tab.tap()
  await cafe.click({ button: 'right' })
  await device.getByText('Add to note').tap()
  await expect.poll(() => noteText.innerText()).toMatch(/\nCafé Lykta$/)

  await cafe.click({ button: 'right' })
  await device.getByText('Remove from this note').tap()
  await tab.waitFor({ state: 'detached' })
})
