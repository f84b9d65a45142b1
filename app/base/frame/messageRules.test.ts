import { UNDO_WINDOW_MS } from '@fendles/core/limits/limits'
import { expect, test } from 'vitest'
import {
  type MessageRequest,
  type Messages,
  noMessages,
  withActing,
  withMessage,
  withoutMessage,
} from './messageRules'

const action = { label: 'Undo', onPress: () => {} }
// A receipt confirms what the app has done, such as "Saved".
const receipt: MessageRequest = { kind: 'receipt', text: 'receipt' }
const failure: MessageRequest = { kind: 'failure', text: 'failure' }
const offer: MessageRequest = { kind: 'receipt', text: 'offer', action }
const retry: MessageRequest = { kind: 'failure', text: 'retry', action }
const alarm: MessageRequest = { ...offer, text: 'alarm', minWindowMs: Number.POSITIVE_INFINITY }

const show = (messages: Messages, request: MessageRequest, now = 0) =>
  withMessage(messages, { side: 'top', ...request }, now)
const run = (messages: Messages, token: number) => withActing(messages, { token, acting: true }, 0)
const texts = ({ current, interrupted }: Messages) => [current?.text, interrupted[0]?.text]

test.each([
  ['a receipt replaces another', receipt, receipt, ['receipt', undefined]],
  ['a failure replaces a receipt', receipt, failure, ['failure', undefined]],
  ['a receipt doesn’t replace a failure', failure, receipt, ['failure', undefined]],
  ['a receipt with Undo replaces a failure', failure, offer, ['offer', undefined]],
  ['a failure with a button replaces one without', failure, retry, ['retry', undefined]],
  ['a receipt doesn’t replace one with Undo', offer, receipt, ['offer', undefined]],
  ['a receipt with Undo replaces another', offer, { ...offer, text: 'next' }, ['next', undefined]],
  ['a failure interrupts a receipt with Undo', offer, failure, ['failure', 'offer']],
  ['a receipt doesn’t replace a failure with a button', retry, receipt, ['retry', undefined]],
  ['a failure interrupts a failure with a button', retry, failure, ['failure', 'retry']],
])('%s', (_rule, first, second, expected) => {
  const before = show(noMessages, first)
  const after = show(before, second)
  expect(texts(after)).toEqual(expected)
  expect(after.lastToken).toBe(2)

  // While a message's action is running, any other message replaces it.
  expect(texts(show(run(before, 1), second))).toEqual([second.text, undefined])
})

test.each([
  ['a receipt', 2200, receipt],
  ['a failure', 4000, failure],
  ['a receipt with Undo', UNDO_WINDOW_MS, offer],
  ['a failure with a button', UNDO_WINDOW_MS, retry],
  ['a message that must stay longer', 12_000, { ...offer, minWindowMs: 12_000 }],
  ['a long receipt', 6400, { ...receipt, text: 'Two lines'.repeat(10) }],
])('shows %s for %i ms', (_what, windowMs, request) => {
  expect(show(noMessages, request, 50).current).toMatchObject({ shownAt: 50, windowMs })
})

test.each([
  ['an interrupted message returns for the rest of its time', 3000, UNDO_WINDOW_MS - 3000],
  ['an interrupted message returns for its last second', UNDO_WINDOW_MS - 1000, 1000],
  ['an interrupted message doesn’t return for less than a second', UNDO_WINDOW_MS - 999, null],
  ['an interrupted message doesn’t return after its time is over', UNDO_WINDOW_MS + 500, null],
])('%s', (_how, interruptedAt, windowMs) => {
  const interrupted = show(show(noMessages, offer), failure, interruptedAt)
  const twice = show(interrupted, { ...failure, text: 'another' }, interruptedAt + 10)
  const back = withoutMessage(twice, 20_000)
  if (windowMs === null) return expect(texts(back)).toEqual([undefined, undefined])
  expect(back.current).toMatchObject({ text: 'offer', token: 4, shownAt: 20_000, windowMs })
  expect(texts(withoutMessage(back, 20_001))).toEqual([undefined, undefined])
})

test('a message that stays until it is answered returns after all others, and they return after it', () => {
  const offered = show(noMessages, offer)
  const all = [alarm, receipt, failure, { ...offer, text: 'next' }, failure].reduce(
    (messages, request) => show(messages, request),
    offered,
  )
  const seen = []
  for (let left = all; left.current; left = withoutMessage(left, 0)) seen.push(left.current.text)
  expect(seen).toEqual(['failure', 'next', 'alarm', 'offer'])
})

test('hides the current message only if it has the given token', () => {
  const messages = show(show(noMessages, offer), failure)
  expect(withoutMessage(messages, 0, 1)).toBe(messages)
  expect(texts(withoutMessage(messages, 0, 2))).toEqual(['offer', undefined])
})

test('shows a message for its full time again after its action failed', () => {
  const running = run(show(noMessages, offer), 1)
  const failed = withActing(running, { token: 1, acting: false }, 5000)
  expect(failed.current).toMatchObject({ acting: false, shownAt: 5000, windowMs: UNDO_WINDOW_MS })
  expect(withActing(failed, { token: 7, acting: true }, 6000)).toBe(failed)
})
