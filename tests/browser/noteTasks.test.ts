import { beforeEach, expect, test } from 'vitest'
import { sampleNoteId } from '../../server/sample/sampleOperations'
import { expectMessage } from './appMessages'
import { noteTextOf } from './noteEditor'
import { useSample } from './openSample'
import { stopFreePhones } from './sharePhones'
import { visit } from './visit'

const openSample = useSample()
// Use a new phone for each test, because a phone remembers which checklists were open on a card.
beforeEach(stopFreePhones)

async function openShoppingNote() {
  const device = await openSample()
  await device.getByTestId('recent-notes').waitFor()
  await visit(device, `/note/${sampleNoteId('shopping')}`)
  const noteText = noteTextOf(device)
  await noteText.getByText('Yoghurt').waitFor()
  const card = device.getByTestId('card-rail')
  const openCards = device.getByRole('button', { name: 'Open the cards' })
  return { device, noteText, card, openCards }
}

test('keeps the tasks on a note’s card in step with the lines of its text', async () => {
  const { device, noteText, card, openCards } = await openShoppingNote()
  const waitUntilCardsCanOpen = () => openCards.tap({ trial: true })
  const lastBox = noteText.getByRole('checkbox').last()
  const isTicked = () => lastBox.getAttribute('aria-checked')

  await openCards.tap()
  await card.getByRole('button', { name: /^Checklist of Supermarket/ }).tap()
  await card.getByRole('checkbox', { name: /^Mark done, Dishwasher salt/ }).tap()
  await expect.poll(isTicked).toBe('true')

  await card.getByRole('textbox', { name: 'Add a task' }).fill('Candles')
  await device.keyboard.press('Enter')
  await card.getByRole('checkbox', { name: 'Mark done, Candles' }).waitFor()
  await expect.poll(() => noteText.innerText()).toMatch(/Dishwasher salt.*\n.*Candles$/)

  await card.getByRole('button', { name: 'Show in note, Supermarket' }).tap()
  await waitUntilCardsCanOpen()
  await noteText.getByRole('checkbox', { name: 'Candles', exact: true }).tap()
  await openCards.tap()
  await card.getByRole('checkbox', { name: 'Reopen, Candles' }).waitFor()

  await device.getByRole('button', { name: 'Back to the note' }).tap({ position: { x: 9, y: 99 } })
  await waitUntilCardsCanOpen()
  await noteText.getByText('Candles').tap()
  await device.keyboard.press('End')
  await device.keyboard.type('\nMatches')
  await noteText.getByRole('checkbox', { name: 'Matches', exact: true }).waitFor()
  await device.getByRole('button', { name: 'Save edits' }).tap()
  await waitUntilCardsCanOpen()
  await openCards.tap()
  await card.getByRole('checkbox', { name: 'Mark done, Matches' }).waitFor()
})

test('a date in a note can become the due date of a task, or be ignored', async () => {
  const { device, noteText, card, openCards } = await openShoppingNote()
  const dates = noteText.locator('.date')
  await noteText.getByText('Dishwasher salt').tap()
  await device.keyboard.press('End')
  await device.keyboard.type('\nCall Ana tomorrow\n\nLeo leaves on Monday')
  await device.getByRole('button', { name: 'Save edits' }).tap()
  await expect.poll(() => dates.allInnerTexts()).toEqual(['Friday', 'tomorrow', 'Monday'])

  const choose = async (date: string, choice: string | RegExp) => {
    await dates.getByText(date).tap()
    await device.getByText(`“${date}”`).waitFor()
    await device.getByText(choice).tap()
  }
  await choose('tomorrow', A_DAY)
  await expectMessage(device, 'Day set')
  await choose('Monday', A_DAY)
  await expectMessage(device, 'Added as a task')
  await choose('Friday', 'Ignore')
  await expect.poll(() => dates.allInnerTexts()).toEqual(['tomorrow', 'Monday'])

  await openCards.tap()
  await card.getByRole('button', { name: /^Checklist of Supermarket/ }).tap()
  // The row's label ends with the day.
  await card.getByRole('link', { name: /^Call Ana tomorrow\. \w/ }).waitFor()
  await card.getByRole('link', { name: /^Leo leaves\. \w/ }).waitFor()
  await device.getByRole('button', { name: 'Back to the note' }).tap({ position: { x: 9, y: 99 } })
  await visit(device, '/tasks')
  await device.getByRole('tab', { name: 'Upcoming' }).tap()
  await device.getByRole('link', { name: /^Call Ana tomorrow/ }).waitFor()
})

/** For example "Fri 25 Dec". */
const A_DAY = /^\w{3} \d+ \w{3}( \d{4})?$/
