import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { createNoteHistories, FROM_APP } from './noteHistories'

/** A note in the app, and the documents of the editor page that show it. */
function openNote(body: string) {
  const histories = createNoteHistories()
  const note = new Y.Doc()
  Y.applyUpdate(note, initialNoteState({ title: '', body }))
  const open = () => histories.open('note', Y.encodeStateAsUpdate(note))
  return { histories, note, open, text: note.getText('body') }
}

function erase({ document }: { document: Y.Doc }): void {
  const text = document.getText('body')
  document.transact(() => text.delete(0, text.length), FROM_APP)
}

test('after a note was closed, “Undo” brings back what the person deleted, and keeps what others wrote since', () => {
  const { histories, note, open, text } = openNote('Milk')
  const first = open()
  erase(first)
  Y.applyUpdate(note, Y.encodeStateAsUpdate(first.document))
  histories.keep('note', first)
  text.insert(0, 'Bread')

  const { document, undo } = open()
  const words = () => document.getText('body').toString()
  expect(words()).toBe('Bread')
  undo.undo()
  expect(words()).toMatch(/^(BreadMilk|MilkBread)$/)
  expect(undo.undo()).toBeNull()
  undo.redo()
  expect(words()).toBe('Bread')
})

test('text that the app has removed from a closed note doesn’t return', () => {
  const { histories, open } = openNote('Milk')
  const first = open()
  first.document.transact(() => first.document.getText('body').insert(4, ' and gin'), FROM_APP)
  histories.keep('note', first)
  const { document, undo } = open()
  expect([document.getText('body').toString(), undo.canUndo()]).toEqual(['Milk', false])
})

test('the notes closed first are forgotten when they take up too much memory', () => {
  const histories = createNoteHistories()
  const state = initialNoteState({ title: '', body: 'a'.repeat(2_000_000) })
  const close = (noteId: string) => {
    const history = histories.open(noteId, state)
    erase(history)
    histories.keep(noteId, history)
    return Y.encodeStateAsUpdate(history.document)
  }
  const [oldest = state, , latest = state] = ['a', 'b', 'c'].map(close)
  expect(histories.open('a', oldest).undo.canUndo()).toBe(false)
  expect(histories.open('c', latest).undo.canUndo()).toBe(true)
})
