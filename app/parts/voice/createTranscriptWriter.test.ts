import { NOTHING_HEARD } from '@fendles/core/recordings/liveTranscript'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { createTranscriptWriter } from './createTranscriptWriter'

function noteOf(words: string) {
  const body = new Y.Doc().getText('body')
  body.insert(0, words)
  const writer = createTranscriptWriter(body)
  const hear = (settled: string, unsettled = '') => {
    writer.show({ ...NOTHING_HEARD, settled, unsettled })
    return body.toString()
  }
  return { body, writer, hear }
}

test('adds the transcript to the end of the note while somebody speaks', () => {
  const { body, writer, hear } = noteOf('Market')
  expect(hear('')).toBe('Market')
  expect(hear('', 'by')).toBe('Market\n\nby')
  expect(hear('', 'buy plum')).toBe('Market\n\nbuy plum')
  expect(hear('Buy plums.')).toBe('Market\n\nBuy plums.')
  expect(hear('Buy plums.', 'and')).toBe('Market\n\nBuy plums. and')
  writer.finish('Buy plums.')
  expect(body.toString()).toBe('Market\n\nBuy plums.')
})

test.each(['Market\n', 'Market\n\n\n'])(
  'leaves one blank line above the transcript if the note is %j',
  (text) => {
    const { hear } = noteOf(text)
    expect(hear('', 'by')).toBe('Market\n\nby')
    expect(hear('Buy plums.')).toBe('Market\n\nBuy plums.')
  },
)

test('keeps what others add to the line above', () => {
  const { body, writer, hear } = noteOf('Market')
  const other = new Y.Doc()
  if (body.doc) Y.applyUpdate(other, Y.encodeStateAsUpdate(body.doc))
  if (body.doc) [body.doc.clientID, other.clientID] = [1, 2]
  hear('Buy plums.')
  other.getText('body').insert(6, ' on Sunday')
  if (body.doc) Y.applyUpdate(body.doc, Y.encodeStateAsUpdate(other))
  expect(hear('Buy plums.', 'and')).toBe('Market on Sunday\n\nBuy plums. and')
  writer.finish('Buy pears.')
  expect(body.toString()).toBe('Market on Sunday\n\nBuy pears.')
})

test('keeps what the person types while speaking', () => {
  const { body, writer, hear } = noteOf('')
  expect(hear('Buy plums.', 'an')).toBe('Buy plums. an')
  body.insert(4, 'ripe ')
  body.insert(body.length, '\n\nP.S.')
  body.insert(0, 'Today: ')
  expect(hear('Buy plums. And pears.')).toBe('Today: Buy ripe plums. And pears.\n\nP.S.')
  expect(hear('Buy plums. And pears.', 'or')).toBe('Today: Buy ripe plums. And pears. or\n\nP.S.')
  writer.finish('Buy plums and pears.')
  expect(body.toString()).toBe('Today: Buy ripe plums. And pears.\n\nP.S.')
})

test.each([
  [
    'Remember to buy plu',
    3,
    'Remember to buy plums and pears.',
    'RemXXember to buy plums and pears.',
  ],
  [
    'Remember to buy plu',
    18,
    'Remember to buy plums and pears.',
    'Remember to buy plXXu and pears.',
  ],
  ['梅を買うのを忘れ', 4, '梅を買うのを忘れないで。', '梅を買うXXのを忘れないで。'],
])(
  'writes later words exactly once if the person edits “%s” at offset %i while speaking',
  (early, at, heard, expected) => {
    const { body, writer, hear } = noteOf('')
    hear('', early)
    body.insert(at, 'XX')
    hear('', heard.slice(0, -1))
    expect(hear(heard)).toBe(expected)
    expect(writer.finish('Better words.')).toBe(false)
    expect(body.toString()).toBe(expected)
  },
)

test('replaces the transcripts of two recordings in a row with the improved ones', () => {
  const { body, writer: first, hear } = noteOf('Market')
  hear('first thing')
  first.finish('first thing')
  const second = createTranscriptWriter(body)
  second.show({ ...NOTHING_HEARD, settled: 'um second thing' })
  expect(first.finish('First thing.')).toBe(true)
  expect(second.finish('Second thing.')).toBe(true)
  expect(body.toString()).toBe('Market\n\nFirst thing.\n\nSecond thing.')
})

test('removes the transcript of a discarded recording', () => {
  const { body, writer, hear } = noteOf('Market')
  hear('Buy plums.', 'and')
  writer.finish('')
  expect(body.toString()).toBe('Market')
})
