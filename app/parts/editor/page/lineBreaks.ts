import { insertText } from '@fendles/core/note-document/insertText'
import { itemText } from '@fendles/core/note-document/itemText'
import * as Y from 'yjs'

// A line includes the line break before it, so that the changes of two people don't end up within each other. But the
// editor also writes "Milk\n" at the start of the next line, for example when it moves a line. These functions write
// "\nMilk" at the end of the line above instead, which leads to the same text.

/** Inserts text like `insertText`, which puts corrected letters before words that others have added. */
export function insertLines(text: Y.Text, at: number, words: string): void {
  const end = words.lastIndexOf('\n')
  const isBeforeBreak = end > 0 && isAfterBreak(text, at)
  if (isBeforeBreak) insertText(text, at - 1, `\n${words.slice(0, end)}`)
  const rest = isBeforeBreak ? words.slice(end + 1) : words
  if (rest !== '') insertText(text, at + words.length - rest.length, rest)
}

export function deleteLines(text: Y.Text, at: number, length: number): void {
  const words = length > 1 && isAfterBreak(text, at) ? text.toString().slice(at, at + length) : ''
  const lines = words.lastIndexOf('\n') + 1
  Y.Text.prototype.delete.call(text, at + lines, length - lines)
  if (lines > 0) Y.Text.prototype.delete.call(text, at - 1, lines)
}

function isAfterBreak(text: Y.Text, at: number): boolean {
  const { item: id } = Y.createRelativePositionFromTypeIndex(text, at, -1)
  const item = id && text.doc && Y.getItem(text.doc.store, id)
  return !!item && itemText(item).charAt(id.clock - item.id.clock) === '\n'
}
