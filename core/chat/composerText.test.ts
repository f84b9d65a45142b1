import { describe, expect, test } from 'vitest'
import { CHAT_MAX_REFERENCED_ITEMS, CHAT_MESSAGE_MAX_LENGTH } from '../ids/limits'
import { newId } from '../ids/recordId'
import {
  activeMentionQuery,
  addChatReference,
  applyMentionPick,
  canSendChatMessage,
  chatSendText,
  referenceChipLabel,
} from './composerText'

test.each([
  ['@', ''],
  ['compare @rec', 'rec'],
  ['mail to nora@example', null],
  ['比较@汤', '汤'],
  ['@two words', null],
  [`@${'a'.repeat(48)}`, 'a'.repeat(48)],
  [`@${'a'.repeat(49)}`, null],
  ['done @soup and ', null],
])('%j searches notes for %j', (text, query) => {
  expect(activeMentionQuery(text)?.query ?? null).toBe(query)
})

test('removes the mention of a picked note from the text', () => {
  const text = 'compare  this @rec'
  const mention = activeMentionQuery(text)
  expect(mention && applyMentionPick(text, mention)).toBe('compare this')
})

test('refers to each note once, and to no more notes than the server accepts', () => {
  const many = Array.from({ length: CHAT_MAX_REFERENCED_ITEMS + 1 }, () => ({
    id: newId(),
    title: 'Soup',
  }))
  const added = [...many, ...many].reduce(addChatReference, [])
  expect(added).toEqual(many.slice(0, -1))
})

describe('the text that is sent', () => {
  const note = { id: newId(), title: 'Soup' }
  const longest = 'a'.repeat(CHAT_MESSAGE_MAX_LENGTH)
  test.each([
    ['has no spaces around it', '  Hello ', [], 'Hello', true],
    ['can’t be blank', '  ', [], '', false],
    ['asks about the notes if nothing else was typed', '', [note], 'Tell me about this.', true],
    ['can have the maximum length', ` ${longest} `, [], longest, true],
    ['can’t be longer than the maximum', `${longest}a`, [], `${longest}a`, false],
  ])('%s', (_case, text, references, sent, canSend) => {
    expect(chatSendText(text, references)).toBe(sent)
    expect(canSendChatMessage(text, references)).toBe(canSend)
  })
})

test.each([
  ['a'.repeat(28), 'a'.repeat(28)],
  [`${'a'.repeat(26)} bcd`, `${'a'.repeat(26)}…`],
  ['Leek\n and   potato', 'Leek and potato'],
  [`${'a'.repeat(26)}🥣🥣`, `${'a'.repeat(26)}…`],
])('the chip of "%s" says "%s"', (title, label) => {
  expect(referenceChipLabel(title)).toBe(label)
})
