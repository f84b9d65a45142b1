import type { Envelope, PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { beforeEach, expect, test, vi } from 'vitest'
import { Awareness, applyAwarenessUpdate, encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'
import type { NoteText } from './noteText'
import { PhoneNoteLink } from './PhoneNoteLink'

const ID = 'opening'
const NOTE = idFrom<NoteId>('note')

let isEditable: boolean
let notifyListener: () => void
let text: { doc: Y.Doc; awareness: Awareness } & NoteText
let sent: PhoneMessage[]
let link: PhoneNoteLink

function openNote(words: { title?: string; body?: string }): void {
  const doc = new Y.Doc()
  Y.applyUpdate(doc, initialNoteState({ title: '', body: '', ...words }))
  isEditable = true
  sent = []
  text = {
    noteId: NOTE,
    doc,
    awareness: new Awareness(doc),
    getSnapshot: () => ({ status: { editable: isEditable } }),
    subscribe: (listener) => {
      notifyListener = listener
      return () => {}
    },
    flushLocal: vi.fn(async () => {}),
  }
  link = new PhoneNoteLink({
    id: ID,
    text,
    onOutgoing: ({ message }: Envelope<PhoneMessage>) => sent.push(message),
  })
}

beforeEach(() => openNote({ title: 'Trip', body: 'Pack the bag' }))

function copyOfNote(): Y.Doc {
  const copy = new Y.Doc()
  Y.applyUpdate(copy, Y.encodeStateAsUpdate(link.document))
  return copy
}

function changeOf(change: (body: Y.Text, document: Y.Doc) => void): Uint8Array {
  const copy = copyOfNote()
  const before = Y.encodeStateVector(copy)
  change(copy.getText('body'), copy)
  return Y.encodeStateAsUpdate(copy, before)
}

const fromPage = (message: object) => link.receive({ sessionId: ID, message })
const typeInPage = (change: Parameters<typeof changeOf>[0]) =>
  fromPage({ type: 'update', update: base64OfBytes(changeOf(change)) })
const byOther = (change: Parameters<typeof changeOf>[0]) =>
  Y.applyUpdate(link.document, changeOf(change), 'network')

const types = () => sent.map(({ type }) => type)

test('sends the editor page the note, then changes made while the page drew it, then who else has it open', () => {
  const other = new Awareness(copyOfNote())
  other.setLocalState({ user: { name: 'Ada' } })
  applyAwarenessUpdate(text.awareness, encodeAwarenessUpdate(other, [other.clientID]), 'network')
  sent = []

  link.open({ readOnly: false, textScale: 1 })
  byOther((body) => body.insert(0, 'First: '))
  link.edit([{ from: 0, to: 0, insert: '- ' }])
  expect(types()).toEqual(['open'])
  expect(fromPage({ type: 'drawn', noteId: 'another' })).toBe(false)
  expect(fromPage({ type: 'drawn', noteId: NOTE })).toBe(true)
  link.sendHeld()
  expect(types()).toEqual(['open', 'update', 'local-update', 'awareness'])

  const page = new Y.Doc()
  for (const message of sent) {
    if (message.type === 'open') Y.applyUpdate(page, bytesOfBase64(message.state))
    if (message.type === 'update' || message.type === 'local-update')
      Y.applyUpdate(page, bytesOfBase64(message.update))
  }
  expect(page.getText('body').toString()).toBe('- First: Pack the bag')
})

test('accepts only valid changes to the open note’s text from the page', () => {
  const hidden = changeOf((_, copy) => copy.getText('secret').insert(0, 'x'))
  const words = changeOf((body) => body.insert(0, 'Now: '))
  const update = base64OfBytes(words)
  expect(link.receive({ sessionId: 'earlier', message: { type: 'update', update } })).toBe(false)
  expect(fromPage({ type: 'update', update: base64OfBytes(hidden) })).toBe(false)
  expect(fromPage({ type: 'update', update: base64OfBytes(new Uint8Array([9, 9])) })).toBe(false)
  expect(fromPage({ type: 'awareness', update: base64OfBytes(new Uint8Array([9])) })).toBe(false)
  expect(fromPage({ type: 'made up' })).toBe(false)
  expect(link.body).toBe('Pack the bag')
  expect(fromPage({ type: 'update', update })).toBe(true)
  expect(link.body).toBe('Now: Pack the bag')
  expect(sent).toEqual([])
})

test('keeps text that the page sends after the note became read-only, and makes the page read-only', () => {
  isEditable = false
  expect(typeInPage((body) => body.insert(0, 'Now: '))).toBe(true)
  expect(sent).toEqual([])
  notifyListener()
  expect(typeInPage((body) => body.insert(0, 'And '))).toBe(true)
  expect(link.body).toBe('And Now: Pack the bag')
  expect(sent).toEqual([
    { type: 'read-only', readOnly: true },
    { type: 'read-only', readOnly: true },
  ])
  expect(link.edit([{ from: 0, to: 0, insert: 'x' }])).toBe(false)
})

test('sends others the caret from the page', () => {
  const page = new Awareness(copyOfNote())
  page.setLocalState({ cursor: 'here' })
  const update = base64OfBytes(encodeAwarenessUpdate(page, [page.clientID]))
  fromPage({ type: 'awareness', update })
  expect(text.awareness.getLocalState()).toEqual({ cursor: 'here' })
  expect(sent).toEqual([])
  link.destroy()
  expect(text.awareness.getLocalState()).toBeNull()
  page.destroy()
})

test('others see that the person is typing until shortly after the last character', () => {
  vi.useFakeTimers()
  const type = () => typeInPage((body) => body.insert(0, '!'))
  type()
  vi.advanceTimersByTime(2000)
  type()
  vi.advanceTimersByTime(2000)
  expect(text.awareness.getLocalState()).toEqual({ typing: true })
  vi.advanceTimersByTime(1000)
  expect(text.awareness.getLocalState()).toEqual({})
  vi.useRealTimers()
})

test.each([
  ['several words', [edit(0, 4, 'Unpack'), edit(9, 12, 'box')], {}, 'Unpack the box'],
  // With `null`, only the length of the text is checked.
  ['twice at the same position', [edit(4, 4, ' a'), edit(4, 4, ' b')], {}, null],
  ['text that matches `expect`', [edit(0, 4, 'Fill')], { expect: 'Pack' }, 'Fill the bag'],
  ['nothing if `expect` doesn’t match', [edit(0, 4, 'Fill')], { expect: 'Pick' }, 'Pack the bag'],
  ['nothing if a range ends outside the text', [edit(0, 99, '')], {}, 'Pack the bag'],
])('edits %s', (_, edits, options, result) => {
  const isDone = link.edit(edits, options)
  if (result === null) expect(link.body).toHaveLength(16)
  else expect(link.body).toBe(result)
  expect(isDone).toBe(link.body !== 'Pack the bag')
})

function edit(from: number, to: number, insert: string) {
  return { from, to, insert }
}

test('merging a new version of the text keeps what was typed in the meantime', () => {
  typeInPage((body) => body.insert(12, ' tonight'))
  const merged = link.merge('Pack the bag', 'Pack the red bag')
  expect(link.body).toBe('Pack the red bag tonight')
  expect(merged).toEqual({ ok: true, changed: true, keptBoth: false })
})

test('keeps what others type inside a range that the app rewrites, and can reopen the range later', () => {
  const range = link.openRange({ newParagraph: true })
  range.set('one two')
  expect(link.body).toBe('Pack the bag\n\none two')
  byOther((body) => body.insert(17, ' and a half'))
  range.set('one two three')
  expect(link.body).toContain('and a half')
  const later = link.openRange({ from: range.state() })
  range.release()
  expect(range.set('more')).toBe(false)
  later.remove()
  expect(link.body).toBe('Pack the bag and a half')
})

test('discardOwnChanges undoes the person’s own changes and keeps those of others', () => {
  typeInPage((body) => body.insert(12, ' tonight'))
  byOther((body) => body.insert(0, 'Please: '))
  link.edit([{ from: 0, to: 0, insert: '> ' }], { discardable: false })
  link.replace('Journey', 'title')
  expect(link.discardOwnChanges()).toBe(true)
  expect([link.title, link.body]).toEqual(['Trip', '> Please: Pack the bag'])
})

test('discardOwnChanges keeps a title that another device has changed since', () => {
  link.replace('Journey', 'title')
  byOther((_, copy) => copy.getText('title').insert(7, 's'))
  link.discardOwnChanges()
  expect(link.title).toBe('Journeys')
})

test('discardOwnChanges doesn’t restore a replaced word if somebody has deleted its replacement', () => {
  typeInPage((body) => {
    body.delete(0, 4)
    body.insert(0, 'Fill')
  })
  byOther((body) => body.delete(0, 4))
  link.discardOwnChanges()
  expect(link.body).toBe(' the bag')
})

test.each([
  ['by a space in a line', 'Pack the bag', 5, 8, 'its', ['Pack the its bag', 'Pack its the bag']],
  ['by a line break between lines', 'Milk', 0, 4, 'Bread', ['Milk\nBread', 'Bread\nMilk']],
])(
  'discardOwnChanges separates restored text from other people’s text %s',
  (_, body, from, to, word, either) => {
    openNote({ body })
    typeInPage((words) => words.delete(from, to - from))
    byOther((words) => words.insert(from, word))
    link.discardOwnChanges()
    expect(either).toContain(link.body)
  },
)
