import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome } = useDevices()

test('creates a task for the day named in its text, and leaves the text unchanged', async () => {
  const device = await openHome('nora')
  // A Wednesday.
  await device.clock.setFixedTime(new Date('2026-12-23T10:00:00Z'))
  await device.goto('/')
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByRole('button', { name: 'New task' }).tap()
  await device.keyboard.type('call Ana friday 5pm')
  await device.getByTestId('day-chip').getByText('Fri 25, 5pm').waitFor()
  await device.keyboard.press('Enter')
  await expectMessage(device, 'Saved · a task for Fri 25, 5pm')
  await device.getByTestId('new-task').waitFor({ state: 'detached' })

  await visit(device, '/tasks')
  await device.getByRole('tab', { name: 'Upcoming' }).tap()
  const row = device.getByText('call Ana friday 5pm', { exact: true })
  await expect.poll(() => row.count()).toBeGreaterThan(0)

  // The text field that had the focus is gone. The focus must not move to a control of the task's page.
  await row.last().tap()
  await device.getByTestId('task-delete').waitFor()
  const focused = device.getByTestId('task-page').locator(':focus:not([data-page-start])')
  expect(await focused.count()).toBe(0)
})

test('repeats a new task as its text says, or as the person chooses', async () => {
  const device = await openHome('petra')
  await device.clock.setFixedTime(new Date('2026-12-23T10:00:00Z'))
  await visit(device, '/tasks')
  const startTask = async (text: string) => {
    await device.getByRole('button', { name: 'Add', exact: true }).tap()
    await device.getByRole('button', { name: 'New task' }).tap()
    await device.keyboard.type(text)
  }
  await startTask('bins every thursday')
  await device.getByTestId('repeat-chip').getByText('Every Thursday').waitFor()
  await device.keyboard.press('Enter')
  await device.getByTestId('new-task').waitFor({ state: 'detached' })

  await startTask('car check friday')
  await device.getByRole('button', { name: 'Choose a repeat' }).tap()
  await device.getByRole('radio', { name: 'Every year' }).tap()
  await device.getByTestId('repeat-chip').getByText('Every year').waitFor()
  await device.getByTestId('task-send').tap()
  await device.getByTestId('new-task').waitFor({ state: 'detached' })

  await device.getByRole('tab', { name: 'Upcoming' }).tap()
  for (const [task, repeat] of [
    ['bins every thursday', 'Every Thursday'],
    ['car check friday', 'Every year'],
  ] as const) {
    await device.getByText(task, { exact: true }).last().tap()
    await device.getByTestId('task-page').getByText(repeat, { exact: true }).waitFor()
    await device.goBack()
  }
})

test('sets a new task to the day that is open in the calendar, and offers no new task on a past day', async () => {
  const device = await openHome('olga')
  await device.clock.setFixedTime(new Date('2026-12-23T10:00:00Z'))
  const openDay = async (day: string) => {
    await visit(device, `/calendar/day/${day}`)
    // Until the day's page is open, new tasks are for today.
    await device.getByTestId(`day-${day}`).waitFor()
  }
  await openDay('2026-12-26')
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByRole('button', { name: 'New task' }).tap()
  await device.getByTestId('day-chip').getByText('Sat 26').waitFor()
  await device.getByRole('button', { name: 'Remove the day, Sat 26' }).tap()
  // The text field still has the focus.
  await device.keyboard.type('buy nails')
  expect(await device.getByRole('textbox', { name: 'New task' }).inputValue()).toBe('buy nails')
  await device.keyboard.press('Escape')

  await openDay('2026-12-22')
  await device.getByRole('button', { name: 'Add', exact: true }).tap()
  await device.getByRole('button', { name: 'New event' }).waitFor()
  expect(await device.getByRole('button', { name: 'New task' }).count()).toBe(0)
})
