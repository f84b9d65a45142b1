import type {
  EditorTheme,
  Envelope,
  PhoneMessage,
} from '@fendles/core/editor-messages/phoneMessages'
import type { HostInstance } from 'react-native'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createEditorHost, type PhoneEditorConnection } from './createEditorHost'

const ROOM = {
  view: {} as HostInstance,
  area: { left: 0, top: 44, width: 393, height: 700 },
  surface: null,
}

let log: string[]
let answersReads: boolean
let host: ReturnType<typeof createEditorHost>

function page(envelope: string): void {
  const { sessionId, message }: Envelope<PhoneMessage> = JSON.parse(envelope)
  log.push(`${sessionId} ${message.type}${'kind' in message ? ` ${message.kind}` : ''}`)
  if (message.type === 'read' && answersReads) {
    say(sessionId, { type: 'read-result', requestId: message.requestId })
  }
}

const say = (sessionId: string, message: object) => {
  host.receive(JSON.stringify({ sessionId, message }))
}
const ready = (version = 1) => say('', { type: 'ready', version })
const drawn = (id: string) => say(id, { type: 'drawn', noteId: id })
const settle = () => vi.advanceTimersByTimeAsync(0)

function note(id: string, overrides: Partial<PhoneEditorConnection> = {}): PhoneEditorConnection {
  return {
    session: {
      id,
      open: () => log.push(`${id} open`),
      receive: () => true,
      sendHeld: () => log.push(`${id} held`),
      flush: async () => void log.push(`${id} saved`),
    },
    options: { textScale: 1, readOnly: false },
    autoFocus: false,
    getReadingPlace: () => null,
    onMessage: () => {},
    onFailure: (words) => log.push(words),
    ...overrides,
  }
}

function newLog(): string[] {
  const entries = log
  log = []
  return entries
}

beforeEach(() => {
  vi.useFakeTimers()
  log = []
  answersReads = true
  host = createEditorHost()
  host.setFrame({ post: page })
  host.setTheme({ type: 'theme', mode: 'light' } as EditorTheme)
  host.setFonts([])
})
afterEach(() => vi.useRealTimers())

test('shows the page once it has drawn the note', async () => {
  host.setRoom('a', ROOM)
  host.connect(note('a', { getReadingPlace: () => ({ letter: {}, top: 3 }), autoFocus: true }))
  await settle()
  expect(newLog()).toEqual([])
  ready()
  expect(newLog()).toEqual([' theme', 'a open'])
  expect(host.getSnapshot()).toEqual({ ...ROOM, isDrawn: false })
  drawn('a')
  expect(newLog()).toEqual(['a held', 'a scroll', 'a focus'])
  expect(host.getSnapshot()).toEqual({ ...ROOM, isDrawn: true })
})

test('when several notes are opened quickly, saves the current note each time, but shows only the last', async () => {
  ready()
  host.connect(note('a'))
  await settle()
  drawn('a')
  newLog()
  host.connect(note('b'))
  host.connect(note('c'))
  await settle()
  const saved = ['a read', 'a saved']
  expect(newLog()).toEqual([...saved, ...saved, 'c open'])
})

test('saves a note when its screen closes, and removes it from the page if it is still shown there', async () => {
  ready()
  const leaveA = host.connect(note('a'))
  await settle()
  drawn('a')
  const leaveB = host.connect(note('b'))
  await settle()
  drawn('b')
  newLog()
  leaveA()
  await settle()
  expect(newLog()).toEqual(['a saved'])
  leaveB()
  host.afterLeaving(() => void log.push('gone'))
  await settle()
  expect(newLog()).toEqual(['b read', 'b saved', 'b leave', 'gone'])
  expect(host.getSnapshot()).toBeNull()
})

test('opens the note again after the page restarts, and saves it even if the page stops answering', async () => {
  ready()
  const leave = host.connect(note('a'))
  await settle()
  drawn('a')
  ready()
  expect(newLog().slice(-2)).toEqual([' theme', 'a open'])
  drawn('a')
  answersReads = false
  leave()
  await settle()
  newLog()
  await vi.advanceTimersByTimeAsync(2000)
  expect(newLog()).toEqual(['a saved', 'a leave'])
})

test('only reports a note as saved once the phone has stored its text', async () => {
  ready()
  const { session } = note('a')
  const slowFlush = () => new Promise<void>((resolve) => setTimeout(resolve, 5000))
  host.connect(note('a', { session: { ...session, flush: slowFlush } }))
  await settle()
  let isSaved = false
  void host.saveTypedText('a').then(() => {
    isSaved = true
  })
  await vi.advanceTimersByTimeAsync(4000)
  expect(isSaved).toBe(false)
  await vi.advanceTimersByTimeAsync(1000)
  expect(isSaved).toBe(true)
})

test('sends the latest settings again as soon as the page has drawn the note', async () => {
  ready()
  host.connect(note('a'))
  await settle()
  const presentation = {
    type: 'presentation',
    paddingBottom: 0,
    viewportTop: 0,
    viewportBottom: 0,
    hidesEmptyTitle: false,
  } as const
  host.send('a', presentation)
  host.send('a', { type: 'command', id: 'mark.bold' })
  host.send('a', presentation)
  host.send('a', { type: 'decorations', specs: [] })
  newLog()
  drawn('a')
  expect(newLog()).toEqual(['a held', 'a presentation', 'a decorations'])
})

test('sends the content around the text before the note is visible', async () => {
  ready()
  host.connect(note('a'))
  host.send('a', { type: 'sections', sections: [] })
  newLog()
  await settle()
  expect(newLog()).toEqual(['a open', 'a sections'])
})

test('reports text that couldn’t be saved, and continues with the next note', async () => {
  ready()
  const { session } = note('a')
  const full = async () => {
    throw new Error('The phone is full.')
  }
  const leave = host.connect(note('a', { session: { ...session, flush: full } }))
  await settle()
  leave()
  host.connect(note('b'))
  await settle()
  expect(newLog()).toEqual([' theme', 'a open', 'The phone is full.', 'a leave', 'b open'])
})

test('reports a page of the wrong version to every note', () => {
  host.connect(note('a'))
  ready(2)
  host.connect(note('b'))
  const words = 'This editor page does not match the phone app. Reopen Fendles.'
  expect(newLog()).toEqual([words, words])
})

test.each(['no JSON', '{}', 'null', '{"sessionId":"a","message":{"type":"made up"}}'])(
  'ignores the invalid message %s',
  (json) => {
    host.receive(json)
    expect(newLog()).toEqual([])
  },
)
