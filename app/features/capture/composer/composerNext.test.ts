import { expect, test } from 'vitest'
import {
  type ComposerEvent,
  type ComposerState,
  composerNext,
  initialComposerState,
} from './composerNext'
import type { DraftFacts } from './draftFacts'

const nothing: DraftFacts = { text: ' \n', attachments: 0, takes: 0, recording: false }
const words: DraftFacts = { ...nothing, text: 'Soup' }
const speaking: DraftFacts = { ...nothing, recording: true }

const sheet = initialComposerState('layer')
const growing: ComposerState = { ...sheet, size: 'growing' }
const page: ComposerState = { ...sheet, size: 'page' }
const route = initialComposerState('route')
const sending: ComposerState = { ...sheet, phase: 'closing', saving: true }
const checked: ComposerState = { ...page, saving: true }

const closed = { phase: 'closed' } as const
const leaving = { phase: 'closing', saving: true } as const
const failed = { saving: false, problem: 'Full' }

type PlainEvent = Exclude<ComposerEvent, { message: string } | { size: string }>['type']
type Case = [
  name: string,
  state: ComposerState,
  event: PlainEvent | ComposerEvent,
  facts: DraftFacts,
  change: Partial<ComposerState>,
  ...effects: string[],
]

const KEPT = ['blurEditor', 'close', 'tellKept']
const toPage = { type: 'settled', size: 'page' } as const
const toSheet = { type: 'settled', size: 'sheet' } as const
const saveFailed = { type: 'saveFailed', message: 'Full' } as const
const pickFailed = { type: 'pickFailed', message: 'Full' } as const

test.each<Case>([
  ['a sheet grows', sheet, 'dragStart', words, { size: 'growing' }],
  ['a sheet falls back', growing, toSheet, words, { size: 'sheet' }],
  ['a sheet became a page', growing, toPage, words, { size: 'page' }, 'unmountDim'],
  ['a page stays one', page, toSheet, words, {}],

  ['send', sheet, 'send', words, leaving, 'blurEditor', 'close', 'save', 'receiptAfterClose'],
  ['nothing to send', sheet, 'send', nothing, {}],
  ['a take that runs can’t be sent', sheet, 'send', speaking, {}],
  ['a sheet on its way doesn’t send', growing, 'send', words, {}],
  ['a tap beside a sheet keeps the draft', sheet, 'dimTouch', words, closed, ...KEPT],
  ['Back closes a sheet', sheet, 'androidBack', words, closed, ...KEPT],
  ['Escape closes a sheet', sheet, 'escape', words, closed, ...KEPT],
  ['a blank one keeps nothing', sheet, 'escape', nothing, closed, 'blurEditor', 'close'],
  ['only this throws away', sheet, 'discard', words, closed, 'blurEditor', 'discard', 'close'],

  ['check', page, 'check', words, { saving: true }, 'blurEditor', 'saveAndHandOver'],
  [
    'check ends a take',
    page,
    'check',
    speaking,
    { saving: true },
    'blurEditor',
    'stopTake',
    'saveAndHandOver',
  ],
  ['check on blank paper', page, 'check', nothing, closed, 'blurEditor', 'close'],
  ['check twice', checked, 'check', words, {}],
  ['no Back while it saves', checked, 'back', words, {}],
  ['Back saves a page', page, 'back', words, leaving, 'blurEditor', 'close', 'save'],
  ['a route leaves at once', route, 'back', words, closed, 'blurEditor', 'save', 'close'],

  ['a sheet makes way', sheet, 'forceClose', words, closed, ...KEPT],
  ['a page makes way', page, 'forceClose', words, closed, ...KEPT],
  ['a blank one just goes', sheet, 'forceClose', nothing, closed, 'blurEditor', 'close'],
  ['already leaving', sending, 'forceClose', words, { forced: true }],
  ['a route never makes way', route, 'forceClose', words, {}],

  ['a sent sheet is done', sending, 'saved', nothing, { phase: 'closed', saving: false }],
  ['a sent sheet comes back', sending, saveFailed, words, { ...failed, phase: 'open' }, 'reopen'],
  ['a checked page stays', checked, saveFailed, words, failed],
  [
    'one that made way doesn’t come back',
    { ...sending, forced: true },
    saveFailed,
    words,
    { ...failed, ...closed },
    'giveUp',
  ],
  ['a failure that nobody waits for', { ...route, ...closed }, saveFailed, words, {}],

  ['a pick failed on a sheet', sheet, pickFailed, words, { problem: 'Full' }, 'focusEditor'],
  ['a pick failed during a take', sheet, pickFailed, speaking, { problem: 'Full' }],
  [
    'typing takes the problem away',
    { ...sheet, problem: 'Full' },
    'typed',
    words,
    { problem: null },
  ],
])('composer: %s', (_name, state, event, facts, change, ...effects) => {
  const given = typeof event === 'string' ? { type: event } : event
  expect(composerNext(state, given, facts)).toEqual({ state: { ...state, ...change }, effects })
})
