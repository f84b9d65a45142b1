import { clearMessage, getMessageSnapshot } from '@fendles/app/base/frame/appMessage'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { beforeEach, expect, test, vi } from 'vitest'
import { changeFendle } from './changeFendle'

vi.mock('@fendles/design/motion/haptics')

const refuse = (words: string) => () => Promise.reject(new Error(words))
const shown = () => {
  const { text, action } = getMessageSnapshot() ?? {}
  return [text, action?.label]
}
const press = () => getMessageSnapshot()?.action?.onPress()

beforeEach(() => clearMessage())

test('what can’t be taken back at once is offered until it is', async () => {
  const undo = vi.fn(refuse('No network')).mockRejectedValueOnce(new Error('Still sending'))
  expect(await changeFendle({ change: async () => 'before', undo, did: 'Moved' })).toBe(true)
  expect(shown()).toEqual(['Moved', 'Undo'])
  await press()
  expect(shown()).toEqual(['Still sending', 'Try again'])
  await press()
  expect(shown()).toEqual(['No network', 'Try again'])
  undo.mockResolvedValueOnce(undefined as never)
  await press()
  expect(undo.mock.calls).toEqual([['before'], ['before'], ['before']])
})

test('a refused change says why, and there is nothing to undo', async () => {
  const change = refuse('There is already a fendle named Trips here.')
  expect(await changeFendle({ change, undo: vi.fn(), did: 'Renamed' })).toBe(false)
  expect(shown()).toEqual(['There is already a fendle named Trips here.', undefined])
})

test('what a rule refuses would be refused again', async () => {
  const undo = () => Promise.reject(new FendleRuleError('That fendle is gone.'))
  await changeFendle({ change: async () => 'before', undo, did: 'Moved' })
  await press()
  expect(shown()).toEqual(['That fendle is gone.', undefined])
})
