import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { PhoneMessage } from '@fendles/core/editor-messages/phoneMessages'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { editText } from '@fendles/core/note-document/editText'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { beforeEach, expect, test, vi } from 'vitest'
import { Awareness, applyAwarenessUpdate, encodeAwarenessUpdate } from 'y-protocols/awareness'
import * as Y from 'yjs'
import type { NoteText } from './noteText'
import { WRITER } from './origins'
import { PhoneNoteLink } from './PhoneNoteLink'

const NOTE = idFrom<NoteId>('note')

let isEditable: boolean
let notifyListener: () => void
let text: { doc: Y.Doc; awareness: Awareness } & NoteText
let sent: PhoneMessage[]
let link: PhoneNoteLink

beforeEach(() => {
  const doc = new Y.Doc()
  Y.applyUpdate(doc, initialNoteState({ title: 'Trip', body: 'Pack the bag' }))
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
  link = new PhoneNoteLink({ id: 'opening', text, onOutgoing: (message) => sent.push(message) })
})

function copyOfNote(): Y.Doc {
  const copy = new Y.Doc()
  Y.applyUpdate(copy, Y.encodeStateAsUpdate(text.doc))
  return copy
}

function changeOf(change: (body: Y.Text, document: Y.Doc) => void): Uint8Array {
  const copy = copyOfNote()
  const before = Y.encodeStateVector(copy)
  change(copy.getText('body'), copy)
  return Y.encodeStateAsUpdate(copy, before)
}

const fromPage = (message: PageMessage) => link.receive(message)
const typeInPage = (change: Parameters<typeof changeOf>[0]) =>
  fromPage({ type: 'update', update: base64OfBytes(changeOf(change)) })
const byOther = (change: Parameters<typeof changeOf>[0]) =>
  Y.applyUpdate(text.doc, changeOf(change), 'network')

const body = () => text.doc.getText('body').toString()
const types = () => sent.map(({ type }) => type)

test('sends the editor page the note, then changes made while the page drew it, then who else has it open', () => {
  const other = new Awareness(copyOfNote())
  other.setLocalState({ user: { name: 'Ada' } })
  applyAwarenessUpdate(text.awareness, encodeAwarenessUpdate(other, [other.clientID]), 'network')
  sent = []

  link.open({ readOnly: false, textScale: 1 })
  byOther((body) => body.insert(0, 'First: '))
  editText(text.doc.getText('body'), [{ from: 0, to: 0, insert: '- ' }], WRITER)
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
  expect(fromPage({ type: 'update', update: base64OfBytes(hidden) })).toBe(false)
  expect(fromPage({ type: 'update', update: base64OfBytes(new Uint8Array([9, 9])) })).toBe(false)
  expect(fromPage({ type: 'awareness', update: base64OfBytes(new Uint8Array([9])) })).toBe(false)
  expect(body()).toBe('Pack the bag')
  expect(fromPage({ type: 'update', update })).toBe(true)
  expect(body()).toBe('Now: Pack the bag')
  expect(sent).toEqual([])
})

test('keeps text that the page sends after the note became read-only, and makes the page read-only', () => {
  isEditable = false
  expect(typeInPage((body) => body.insert(0, 'Now: '))).toBe(true)
  expect(sent).toEqual([])
  notifyListener()
  expect(typeInPage((body) => body.insert(0, 'And '))).toBe(true)
  expect(body()).toBe('And Now: Pack the bag')
  expect(sent).toEqual([
    { type: 'read-only', readOnly: true },
    { type: 'read-only', readOnly: true },
  ])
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
