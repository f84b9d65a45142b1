import { newId } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { draftAfter, EMPTY_DRAFT } from './fieldDrafts'

const hose = { id: newId(), title: 'Hose' }
const soup = { id: newId(), title: 'Soup' }
const sent = { ...EMPTY_DRAFT, text: 'How much?', references: [hose] }

test.each([
  ['nothing more', sent, EMPTY_DRAFT],
  [
    'the next question',
    { ...sent, text: 'How much? And when?', references: [hose, soup] },
    { ...EMPTY_DRAFT, text: 'And when?', references: [soup] },
  ],
  ['other words', { ...sent, text: 'When?' }, { ...EMPTY_DRAFT, text: 'When?' }],
])('once a question is sent, the field keeps %s', (_typed, now, left) => {
  expect(draftAfter(sent, now)).toEqual(left)
})
