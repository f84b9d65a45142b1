import { clearMessage, getMessageSnapshot } from '@fendles/app/base/frame/appMessage'
import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { announce } from '@fendles/design/messages/announce'
import { beforeEach, expect, test, vi } from 'vitest'
import { changeFendle } from './changeFendle'

vi.mock('@fendles/design/messages/announce')
vi.mock('@fendles/design/motion/haptics')

const refuse = (message: string) => () => Promise.reject(new Error(message))
const visibleMessage = () => {
  const { text, action } = getMessageSnapshot() ?? {}
  return [text, action?.label]
}
const press = () => getMessageSnapshot()?.action?.onPress()

beforeEach(() => clearMessage())

test('offers to try again until the undo succeeds, and only then says “Undone”', async () => {
  const undo = vi.fn(refuse('No network')).mockRejectedValueOnce(new Error('Still sending'))
  expect(await changeFendle({ change: async () => 'before', undo, did: 'Moved' })).toBe(true)
  expect(visibleMessage()).toEqual(['Moved', 'Undo'])
  await press()
  expect(visibleMessage()).toEqual(['Still sending', 'Try again'])
  await press()
  expect(visibleMessage()).toEqual(['No network', 'Try again'])
  expect(announce).not.toHaveBeenCalled()
  undo.mockResolvedValueOnce(undefined as never)
  await press()
  expect(undo.mock.calls).toEqual([['before'], ['before'], ['before']])
  expect(announce).toHaveBeenCalledExactlyOnceWith('Undone')
})

test('says why a change was refused, without Undo', async () => {
  const change = refuse('There is already a fendle named Trips here.')
  expect(await changeFendle({ change, undo: vi.fn(), did: 'Renamed' })).toBe(false)
  expect(visibleMessage()).toEqual(['There is already a fendle named Trips here.', undefined])
})

test('doesn’t offer to try again if a rule refused the undo', async () => {
  const undo = () => Promise.reject(new FendleRuleError('That fendle is gone.'))
  await changeFendle({ change: async () => 'before', undo, did: 'Moved' })
  await press()
  expect(visibleMessage()).toEqual(['That fendle is gone.', undefined])
})
