import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { NO_FACTS } from '../librarian/describeAct'
import type { AppliedChatAction } from '../wire/chat'
import { assistantResponseView, CHAT_AI_OFF_NOTICE, EMPTY_TURN_NOTICE } from './answerView'
import { type ChatDisplayMessage, displayMessages } from './displayMessage'
import { NO_ANSWER_YET } from './liveAnswer'
import { chatReceipt, undoErrorView } from './receipts'
import { turnProcessView } from './turnProcess'

const id = idFrom('a')
const turn = { id, question: null, serverHasQuestion: true, answer: NO_ANSWER_YET }
const [underWay] = displayMessages([], turn)
if (!underWay) throw new Error('There should be a message for the answer.')
const settled = { ...underWay, streaming: false }
const citation = { itemId: 'n', snippet: 'Milk' }
const page = { url: 'https://example.com', title: '' }

test.each<[string, Partial<ChatDisplayMessage>, object]>([
  [
    'an empty answer has failed and can be retried',
    {},
    { failure: { message: EMPTY_TURN_NOTICE }, retryLabel: 'Retry' },
  ],
  [
    'an answer that only cites a note hasn’t failed',
    { citations: [citation] },
    { failure: null, showCitations: true },
  ],
  [
    'a stopped answer can be regenerated',
    { stopped: true },
    { failure: null, retryLabel: 'Regenerate' },
  ],
  [
    'an answer that failed halfway stays visible and can be retried',
    { content: 'Well', error: 'No' },
    { showMarkdown: true, failure: { message: 'No' }, retryLabel: 'Retry' },
  ],
  [
    'an answer refused because AI is off can’t be retried',
    { aiOff: true, error: 'No' },
    { failure: { message: CHAT_AI_OFF_NOTICE, aiOff: true }, retryLabel: null },
  ],
  [
    'an answer under way can’t be retried',
    { streaming: true, content: ' ' },
    { showMarkdown: true, retryLabel: null },
  ],
])('%s', (_which, answer, view) => {
  expect(assistantResponseView({ ...settled, ...answer })).toMatchObject(view)
})

test.each<[string, Partial<ChatDisplayMessage>]>([
  ['Reconnecting…', { reconnecting: true, toolStatus: { name: 'get_item' } }],
  ['Reading a note…', { toolStatus: { name: 'get_item' }, phase: { name: 'retrieve_context' } }],
  ['Working…', { toolStatus: { name: 'toString' } }],
  ['Searching your library…', { phase: { name: 'retrieve_context' }, webSources: [page] }],
  ['Reading the web…', { phase: { name: 'toString' }, webSources: [page] }],
  ['Thinking…', {}],
])('shows "%s" while the answer is on its way', (label, answer) => {
  expect(turnProcessView({ ...underWay, ...answer }).activeLabel).toBe(label)
})

test('lists the steps of a finished answer', () => {
  const view = turnProcessView({
    ...settled,
    citations: [citation],
    webSources: [page, { ...page, title: 'Again' }],
    thinking: '## Plan\nUse **all** `notes`, but not 2 * 3',
  })
  expect(view).toMatchObject({
    summary: 'read 1 of your notes · searched the web · 1 source',
    thinking: 'Plan\nUse all notes, but not 2 * 3',
    activeLabel: null,
  })
})

const applied: AppliedChatAction = {
  action: {
    id,
    opType: 'set_task_day',
    summary: 'Planned “Prune”',
    facts: NO_FACTS,
    rationale: null,
    payload: { day: '2026-03-03', time: '15:00' },
    status: 'applied',
    targetItemId: null,
    targetCategoryId: null,
  },
  undoToken: id,
}
const reader = { now: new Date('2026-03-02T12:00:00Z'), zone: 'UTC' }

const title = 'Planned “Prune” · tomorrow, 3pm'

test('offers to undo a change', () => {
  const receipt = chatReceipt(applied, { kind: 'none' }, reader)
  expect(receipt).toMatchObject({ title, undoable: true, note: null })
})

const TRY_AGAIN = 'Couldn’t undo — tap to try again.'

test.each<[string, unknown, object]>([
  ['already undone', { status: 409 }, { undone: true, undoable: false }],
  [
    'no longer on the server',
    { status: 404 },
    { undoable: false, note: 'This change is no longer reversible from here.' },
  ],
  [
    'refused by the server',
    { status: 422, body: { message: 'You moved it since' } },
    { undoable: false, note: 'You moved it since' },
  ],
  ['server error', { status: 500 }, { undoable: true, note: TRY_AGAIN }],
  ['unknown error', 'no error object', { undoable: true, note: TRY_AGAIN }],
])('updates the receipt when undoing fails: %s', (_case, error, receipt) => {
  expect(chatReceipt(applied, undoErrorView(error), reader)).toMatchObject({ title, ...receipt })
})
