import { describe, expect, test } from 'vitest'
import { newId } from '../ids/recordId'
import { CHAT_MAX_REFERENCED_ITEMS, CHAT_MESSAGE_MAX_LENGTH } from '../limits/limits'
import {
  activeMentionQuery,
  addChatReference,
  applyMentionPick,
  canSendChatMessage,
  chatSendText,
  referenceChipLabel,
} from './composerText'

test.each([
  ['typing "@" begins a search for notes', '@', ''],
  ['so does the wide "＠" of Japanese keyboards', '会議＠京都', '京都'],
  ['the text after "@" is searched for', 'compare @rec', 'rec'],
  ['an email address begins no search', 'mail to nora@example', null],
  ['in Chinese, "@" needs no space before it', '比较@汤', '汤'],
  ['a space ends the search', '@two words', null],
  ['a search can have 48 characters', `@${'a'.repeat(48)}`, 'a'.repeat(48)],
  ['a search ends after 48 characters', `@${'a'.repeat(49)}`, null],
  ['an earlier "@" isn’t searched for', 'done @soup and ', null],
])('%s', (_case, text, query) => {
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
    ['asks about the picked notes if nothing was typed', '', [note], 'Tell me about this.', true],
    ['can have the maximum length', ` ${longest} `, [], longest, true],
    ['can’t be longer than the maximum', `${longest}a`, [], `${longest}a`, false],
  ])('%s', (_case, text, references, sent, canSend) => {
    expect(chatSendText(text, references)).toBe(sent)
    expect(canSendChatMessage(text, references)).toBe(canSend)
  })
})

test.each([
  ['shows a title of 28 characters completely', 'a'.repeat(28), 'a'.repeat(28)],
  ['shortens longer titles', `${'a'.repeat(26)} bcd`, `${'a'.repeat(26)}…`],
  ['shows a title on one line', 'Leek\n and   potato', 'Leek and potato'],
  ['never cuts an emoji in half', `${'a'.repeat(26)}🥣🥣`, `${'a'.repeat(26)}…`],
])('the chip of a note %s', (_case, title, label) => {
  expect(referenceChipLabel(title)).toBe(label)
})
