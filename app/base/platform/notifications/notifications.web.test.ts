import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const shown = vi.fn()

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-12-27T17:00:00Z') })
  vi.stubGlobal(
    'Notification',
    class {
      constructor(title: string) {
        shown(title)
      }
    },
  )
})
afterEach(() => vi.useRealTimers())

test('shows a reminder on time after the laptop has slept', async () => {
  const { notifications } = await import('./notifications.web')
  const reminder = { id: 'bins', title: 'Take out the bins', body: '', data: {} }
  await notifications.plan(reminder, { instant: '2026-12-27T18:00:00Z', clock: null })
  vi.advanceTimersByTime(10_000)
  // Simulates sleep: the clock advances, but timers don't.
  vi.setSystemTime(Date.parse('2026-12-27T17:59:30Z'))
  vi.advanceTimersByTime(29_000)
  expect(shown).not.toHaveBeenCalled()
  vi.advanceTimersByTime(60_000)
  expect(shown).toHaveBeenCalledExactlyOnceWith('Take out the bins')
})
