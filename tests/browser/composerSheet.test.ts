import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { drag } from './drag'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'

const { openHome } = useDevices()

const bandOf = (device: Page) => device.getByRole('button', { name: 'Open as a full page' })

async function compose(device: Page): Promise<void> {
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByTestId('capture-unfurl-note').tap()
  await expect
    .poll(() => noteTextOf(device).evaluate((field) => field.matches(':focus')))
    .toBe(true)
}

/** The top edge of the sheet after it has opened. */
async function topEdgeOf(device: Page): Promise<number> {
  await bandOf(device).tap({ trial: true })
  return (await bandOf(device).boundingBox())?.y ?? 0
}

test('a long drag up turns the sheet into a full page, and dragging the page down closes it', async () => {
  const device = await openHome('nora')
  await compose(device)
  await device.keyboard.type('Buy plums')
  await device.getByRole('button', { name: 'Close' }).tap({ position: { x: 150, y: 100 } })
  await bandOf(device).waitFor({ state: 'detached' })

  await compose(device)
  await expect.poll(() => noteTextOf(device).innerText()).toBe('Buy plums')
  const top = await topEdgeOf(device)
  await drag(device, { from: top + 10, to: top - 80 })
  await expect.poll(async () => (await bandOf(device).boundingBox())?.y).toBe(top)

  await drag(device, { from: top + 10, to: 150 })
  await bandOf(device).waitFor({ state: 'detached' })
  await drag(device, { from: 20, to: 700 })
  await device.getByTestId('recent-notes').getByText('Buy plums').waitFor()
})

test('scrolls long text within the sheet, and never the screen behind it', async () => {
  const device = await openHome('ines')
  await compose(device)
  for (let line = 1; line <= 20; line += 1) {
    await device.keyboard.type(`Line ${line}`)
    if (line < 20) await device.keyboard.press('Enter')
  }
  const last = noteTextOf(device).getByText('Line 20')
  const save = device.getByRole('button', { name: 'Save the note' })
  const isAboveDock = async () => {
    const [words, dock] = await Promise.all([last.boundingBox(), save.boundingBox()])
    return words !== null && dock !== null && words.y + words.height <= dock.y
  }
  await expect.poll(isAboveDock).toBe(true)
  const top = await topEdgeOf(device)
  await drag(device, { from: top + 10, to: top - 80 })
  await expect.poll(async () => (await bandOf(device).boundingBox())?.y).toBe(top)
  await expect.poll(isAboveDock).toBe(true)
  const scrolledOutsideEditor = await device.evaluate(
    () => [...document.querySelectorAll('*')].filter(({ scrollTop }) => scrollTop > 0).length,
  )
  expect(scrolledOutsideEditor).toBe(0)
})

test('closes the sheet when another window signs in as somebody else', async () => {
  const other = await openHome('elias')
  const signIn = await other.evaluate(() => localStorage.getItem('fendles_sign_in') ?? '')
  const device = await openHome('dora')
  await compose(device)
  await device.evaluate((value) => {
    localStorage.setItem('fendles_sign_in', value)
    dispatchEvent(new StorageEvent('storage', { key: 'fendles_sign_in' }))
  }, signIn)
  // This button can only be tapped once the sheet has closed.
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
})
