import { expect, test } from 'vitest'
import { useDevices } from './openDevice'
import { expectTold } from './told'
import { visit } from './visit'

const { openHome } = useDevices()

test('a line that says when makes the task of that day, down to its first letter', async () => {
  const device = await openHome('nora')
  // A Wednesday.
  await device.clock.setFixedTime(new Date('2026-12-23T10:00:00Z'))
  await device.goto('/')
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByRole('button', { name: 'New task' }).tap()
  await device.keyboard.type('call Ana friday 5pm')
  await device.getByTestId('day-chip').getByText('Fri 25, 5pm').waitFor()
  await device.keyboard.press('Enter')
  await expectTold(device, 'Saved · a task for Fri 25, 5pm')
  await device.getByTestId('new-task').waitFor({ state: 'detached' })

  await visit(device, '/tasks')
  await device.getByRole('tab', { name: 'Upcoming' }).tap()
  const row = device.getByText('call Ana friday 5pm', { exact: true })
  await expect.poll(() => row.count()).toBeGreaterThan(0)

  // The focus was in the line, which is gone. It doesn't go on to whatever stands in its place.
  await row.last().tap()
  await device.getByTestId('task-delete').waitFor()
  expect(await device.getByTestId('task-page').locator(':focus').count()).toBe(0)
})

test('over the page of a day, a task begins on that day, and none on one that is over', async () => {
  const device = await openHome('olga')
  await device.clock.setFixedTime(new Date('2026-12-23T10:00:00Z'))
  const openDay = async (day: string) => {
    await visit(device, `/calendar/day/${day}`)
    // The button is there before the page is.
    await device.getByTestId(`day-${day}`).waitFor()
  }
  await openDay('2026-12-26')
  // Before, what is new begins today.
  await device.getByTestId('day-2026-12-26').waitFor()
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByRole('button', { name: 'New task' }).tap()
  await device.getByTestId('day-chip').getByText('Sat 26').waitFor()
  await device.keyboard.press('Escape')

  await openDay('2026-12-22')
  await device.getByTestId('day-2026-12-22').waitFor()
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByRole('button', { name: 'New event' }).waitFor()
  expect(await device.getByRole('button', { name: 'New task' }).count()).toBe(0)
})
