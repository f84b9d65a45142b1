import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { expect, onTestFinished, test, vi } from 'vitest'
import { crashReports } from '../reports/crashReports'
import { clearMessage } from './appMessage'
import { succeedsOrShowsError } from './succeedsOrShowsError'

test('logs a failed change without the name that the person typed', async () => {
  const log = vi.spyOn(crashReports, 'log')
  onTestFinished(() => {
    log.mockRestore()
    clearMessage()
  })
  const change = Promise.reject(new FendleRuleError('There is already a fendle named Trips here.'))
  await succeedsOrShowsError(change, 'Couldn’t save “Trips”')
  expect(log.mock.calls).toEqual([['error', 'change.failed', { cause: 'FendleRuleError' }]])
})
