import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import type { ChatMessage } from '../wire/chat'
import { answerUnderWay, displayMessages, type LiveTurn, precedingQuestion } from './displayMessage'
import { applyChatEvent, endAnswer, NO_ANSWER_YET } from './liveAnswer'

const message = (id: string, overrides: Partial<ChatMessage> = {}): ChatMessage => ({
  id,
  role: 'assistant',
  content: `stored ${id}`,
  citations: [],
  createdAt: '2026-03-02T09:00:00.000Z',
  status: 'complete',
  errorMessage: null,
  errorCode: null,
  artifacts: {},
  ...overrides,
})
const question = (id: string, rest: Partial<ChatMessage> = {}) =>
  message(id, { role: 'user', ...rest })

const live: LiveTurn = {
  id: 'a2',
  question: { content: 'Why?', referencedItemIds: [], attachment: null },
  serverHasQuestion: false,
  answer: { ...NO_ANSWER_YET, text: 'Because', thinking: 'Hm' },
}
const older = [question('q1'), message('a1')]

test('the current question and answer keep their positions and ids once the server has stored them', () => {
  const before = displayMessages(older, live)
  const after = displayMessages(
    [...older, question('q2', { content: 'Why?' }), message('a2', { status: 'streaming' })],
    live,
  )
  expect(before.map(({ content }) => content)).toEqual([
    'stored q1',
    'stored a1',
    'Why?',
    'Because',
  ])
  expect(after).toEqual(before.map((one) => ({ ...one, pending: false })))
})

test('replaces the streamed answer with the complete stored one, and keeps the reasoning', () => {
  const stored = [...older, question('q2'), message('a2')]
  const ended = { ...live, answer: endAnswer(live.answer, { status: 'error' }) }
  expect(displayMessages(stored, ended).at(-1)).toMatchObject({
    content: 'stored a2',
    error: null,
    thinking: 'Hm',
  })
})

test('reuses the objects of earlier messages while an answer grows', () => {
  const grown = { ...live, answer: { ...live.answer, text: 'Because of' } }
  const [first, then] = [live, grown].map((turn) => displayMessages(older, turn))
  expect(then?.map((message, index) => message === first?.[index])).toEqual([
    true,
    true,
    false,
    false,
  ])
})

test.each([
  [
    'stopped too early',
    { status: 'error' },
    { error: 'That reply stopped before it finished. Try asking again.' },
  ],
  [
    'needs AI, which is off',
    { status: 'error', errorCode: 'ai_consent_required' },
    { aiOff: true },
  ],
  ['was stopped by the person', { status: 'cancelled' }, { stopped: true, error: null }],
] as const)('shows that a stored answer %s', (_case, stored, shown) => {
  expect(displayMessages([message('a', stored)], null)).toMatchObject([shown])
})

test('an answer is under way until this device has received its end', () => {
  const stored = [message('a1'), message('a2', { status: 'streaming' })]
  const ended = { ...live, answer: endAnswer(live.answer, { status: 'error' }) }
  expect(answerUnderWay(stored, null)).toBe('a2')
  expect(answerUnderWay(stored, live)).toBe('a2')
  expect(answerUnderWay(stored, ended)).toBeNull()
  // The messages were loaded before the answer ended, so "streaming" is outdated.
  expect(answerUnderWay([message('a1', { status: 'streaming' })], ended)).toBeNull()
})

test('finds the question that an answer belongs to', () => {
  const notes = [idFrom('n1')]
  const asked = question('q1', { artifacts: { referencedItemIds: notes } })
  const shown = displayMessages([asked, message('a0'), message('a1')], null)
  expect(precedingQuestion(shown, 'a1')).toMatchObject({ referencedItemIds: notes })
  expect(precedingQuestion(shown, 'unknown')).toBeNull()
})

test('keeps the shown text until a restarted stream has caught up', () => {
  const start = { type: 'turn_start', turnId: 'a2', messageId: 'a2', resumed: true } as const
  const citations = [{ itemId: 'n1', snippet: 'Milk' }]
  const replay = ['Bec', 'ause', ' it is'].map((text) => ({ type: 'delta', text }) as const)
  let answer = applyChatEvent({ ...live.answer, status: 'reconnecting', citations }, start)
  expect(answer).toMatchObject({ text: 'Because', status: 'streaming', citations: [] })
  const texts = replay.map((event) => {
    answer = applyChatEvent(answer, event)
    return answer.text
  })
  expect(texts).toEqual(['Because', 'Because', 'Because it is'])
})
