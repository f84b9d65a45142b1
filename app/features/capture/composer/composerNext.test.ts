import { expect, test } from 'vitest'
import {
  type ComposerEvent,
  type ComposerState,
  composerNext,
  initialComposerState,
} from './composerNext'
import type { DraftFacts } from './draftFacts'

const nothing: DraftFacts = { text: ' \n', attachments: 0, recordingCount: 0, recording: false }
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

const KEPT = ['blurEditor', 'close', 'showDraftSaved']
const toPage = { type: 'settled', size: 'page' } as const
const toSheet = { type: 'settled', size: 'sheet' } as const
const saveFailed = { type: 'saveFailed', message: 'Full' } as const
const pickFailed = { type: 'pickFailed', message: 'Full' } as const

test.each<Case>([
  ['a dragged sheet starts to grow into a page', sheet, 'dragStart', words, { size: 'growing' }],
  ['a growing sheet can return to its place', growing, toSheet, words, { size: 'sheet' }],
  ['a growing sheet can become a page', growing, toPage, words, { size: 'page' }, 'unmountDim'],
  ['a page never turns back into a sheet', page, toSheet, words, {}],

  [
    'Send closes the sheet and saves its note',
    sheet,
    'send',
    words,
    leaving,
    'blurEditor',
    'close',
    'save',
    'receiptAfterClose',
  ],
  ['an empty note can’t be sent', sheet, 'send', nothing, {}],
  ['a running recording can’t be sent', sheet, 'send', speaking, {}],
  ['a note can’t be sent while its sheet grows', growing, 'send', words, {}],
  [
    'a tap outside the sheet closes it and keeps the draft',
    sheet,
    'dimTouch',
    words,
    closed,
    ...KEPT,
  ],
  ['Back closes a sheet', sheet, 'androidBack', words, closed, ...KEPT],
  [
    'Back closes an empty sheet without a message',
    sheet,
    'androidBack',
    nothing,
    closed,
    'blurEditor',
    'close',
  ],
  ['Discard deletes the draft', sheet, 'discard', words, closed, 'blurEditor', 'discard', 'close'],

  [
    'the checkmark saves a page and opens the note',
    page,
    'checkmark',
    words,
    { saving: true },
    'blurEditor',
    'saveAndHandOver',
  ],
  [
    'the checkmark ends a recording',
    page,
    'checkmark',
    speaking,
    { saving: true },
    'blurEditor',
    'stopRecording',
    'saveAndHandOver',
  ],
  ['the checkmark closes an empty page', page, 'checkmark', nothing, closed, 'blurEditor', 'close'],
  ['a second tap on the checkmark does nothing', checked, 'checkmark', words, {}],
  ['Back does nothing during a save', checked, 'back', words, {}],
  [
    'Back closes a page and saves its note',
    page,
    'back',
    words,
    leaving,
    'blurEditor',
    'close',
    'save',
  ],
  [
    'Back saves the note of a composer on its own screen and closes it for good',
    route,
    'back',
    words,
    closed,
    'blurEditor',
    'save',
    'close',
  ],

  ['a sheet closes before something else opens', sheet, 'forceClose', words, closed, ...KEPT],
  ['a page closes before something else opens', page, 'forceClose', words, closed, ...KEPT],
  [
    'an empty sheet closes without a message before something else opens',
    sheet,
    'forceClose',
    nothing,
    closed,
    'blurEditor',
    'close',
  ],
  [
    'a sheet remembers that something else opened during its save',
    sending,
    'forceClose',
    words,
    { forced: true },
  ],
  [
    'a composer on its own screen stays open when something else opens',
    route,
    'forceClose',
    words,
    {},
  ],

  [
    'a sent sheet is closed for good once its note is saved',
    sending,
    'saved',
    nothing,
    { phase: 'closed', saving: false },
  ],
  [
    'a sent sheet reopens after a failed save',
    sending,
    saveFailed,
    words,
    { ...failed, phase: 'open' },
    'reopen',
  ],
  ['a page stays open after a failed save', checked, saveFailed, words, failed],
  [
    'a sheet doesn’t reopen after a failed save if something else has opened',
    { ...sending, forced: true },
    saveFailed,
    words,
    { ...failed, ...closed },
    'giveUp',
  ],
  ['a closed composer ignores a failed save', { ...route, ...closed }, saveFailed, words, {}],

  [
    'an error with a chosen file is shown, and the keyboard returns',
    sheet,
    pickFailed,
    words,
    { problem: 'Full' },
    'focusEditor',
  ],
  [
    'an error with a chosen file doesn’t open the keyboard during a recording',
    sheet,
    pickFailed,
    speaking,
    { problem: 'Full' },
  ],
  [
    'typing clears the error message',
    { ...sheet, problem: 'Full' },
    'typed',
    words,
    { problem: null },
  ],
])('composer: %s', (_name, state, event, facts, change, ...effects) => {
  const given = typeof event === 'string' ? { type: event } : event
  expect(composerNext(state, given, facts)).toEqual({ state: { ...state, ...change }, effects })
})
