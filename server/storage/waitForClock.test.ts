import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { waitForClock } from './waitForClock'

test('after a power cut, waits until the date is no longer long past', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'fendles-clock-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  writeFileSync(join(folder, 'server.db'), '')
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2020-02-27') })
  onTestFinished(() => void vi.useRealTimers())
  const started = vi.fn()
  const waiting = waitForClock(folder).then(started)
  await new Promise((resolve) => setTimeout(resolve, 100))
  expect(started).not.toHaveBeenCalled()
  vi.useRealTimers()
  await waiting
})
