import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { initialNoteState } from './initialNoteState'
import { textWrittenByDevices } from './textWrittenByDevices'
import { SERVER_CLIENT_IDS } from './writerIds'

function documentOf(...updates: Uint8Array[]) {
  const document = new Y.Doc()
  for (const update of updates) Y.applyUpdate(document, update)
  return document
}

const wordsOf = (document: Y.Doc) => ({
  title: document.getText('title').toString(),
  body: document.getText('body').toString(),
  meta: document.getMap('meta').toJSON(),
})

test.each([
  ['words', { title: 'Shopping', body: 'Milk 🥛' }, { title: 'Shopping', body: 'Milk 🥛' }],
  ['nothing', { title: '', body: '' }, { title: '', body: '' }],
  ['halves of characters', { title: 'a\ud83e', body: '\udd5bb' }, { title: 'a�', body: '�b' }],
])('creates the same document on two devices from %s', (_, given, words) => {
  const document = documentOf(initialNoteState(given), initialNoteState(given))
  expect(wordsOf(document)).toEqual({ ...words, meta: { version: 1 } })
})

test('creates the same bytes as earlier versions of the app', () => {
  const state = Buffer.from(initialNoteState({ title: 'T', body: 'Milk' })).toString('base64')
  expect(state).toBe('AQPEipWaBQAoAQRtZXRhB3ZlcnNpb24BfQEEAQV0aXRsZQFUBAEEYm9keQRNaWxrAA==')
})

test('distinguishes typed text from text that the server added', () => {
  const document = documentOf(initialNoteState({ title: '', body: 'Milk, bread' }))
  const body = document.getText('body')
  expect(textWrittenByDevices(body)).toEqual([])
  body.insert(0, 'Oat ')
  document.clientID = 7
  body.insert(4, 'm')
  body.delete(5, 1)
  document.clientID = SERVER_CLIENT_IDS.ai
  body.insert(4, '*')
  document.clientID = 7
  body.insert(body.length, '!')
  expect(body.toString()).toBe('Oat *milk, bread!')
  expect(textWrittenByDevices(body)).toEqual([
    [0, 4],
    [5, 6],
    [16, 17],
  ])
})
