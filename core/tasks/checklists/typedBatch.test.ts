import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { typedBatchIn } from './typedBatch'

function typing(edit: (body: Y.Text) => void) {
  const doc = new Y.Doc()
  doc.clientID = 1
  const body = doc.getText('body')
  body.insert(0, 'one two three')
  const before = Y.encodeStateVector(doc)
  doc.transact(() => edit(body))
  return { body, update: Y.encodeStateAsUpdate(doc, before) }
}

test('tells where a batch of typing inserted and removed text', () => {
  const { body, update } = typing((text) => {
    text.insert(4, 'and ')
    text.delete(0, 4)
    text.insert(9, '!')
  })
  expect(body.toString()).toBe('and two t!hree')
  const { inserted, removedAt, wasRemoved } = typedBatchIn(body, update)
  expect(inserted).toEqual([
    { start: 0, end: 4 },
    { start: 9, end: 10 },
  ])
  expect(removedAt).toEqual([0])
  // “1:3” is the fourth character that client 1 typed.
  expect(['1:3', '1:4', 'no key'].map(wasRemoved)).toEqual([true, false, false])
})

test('adjusts the offsets of a batch after later edits', () => {
  const { body, update } = typing((text) => text.insert(13, ' four'))
  body.insert(15, '--')
  body.delete(0, 4)
  expect(typedBatchIn(body, update).inserted).toEqual([
    { start: 9, end: 11 },
    { start: 13, end: 16 },
  ])
})

test('finds no changes in an empty batch', () => {
  const { body } = typing(() => {})
  const nothing = Y.encodeStateAsUpdate(new Y.Doc())
  expect(typedBatchIn(body, nothing)).toMatchObject({ inserted: [], removedAt: [] })
})
