import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { anchorize } from '../blockAnchor'
import { lineCharsOf } from './lineChars'
import { placeByPhoneRule } from './placeByPhoneRule'

test('rows known by their anchors get the keys of their lines', () => {
  const content = '# Trip\n[ ] tent\n[ ] map\n[ ] map'
  const doc = new Y.Doc()
  doc.clientID = 1
  doc.getText('body').insert(0, content)
  const row = (id: string, parentId: string | null, start: number, words: string) => ({
    id,
    parentId,
    name: id,
    state: 'open' as const,
    sortKey: null,
    anchor: {
      ...anchorize(words, 0, words.length),
      anchorStart: start,
      anchorEnd: start + words.length,
    },
    gone: false,
    values: {},
    revivable: false,
    lineChar: null,
    subtasks: [],
  })
  const rows = [
    row('list', null, 2, 'Trip'),
    row('tent', 'list', 11, 'tent'),
    row('second map', 'list', 28, 'map'),
    row('moved map', 'list', 27, 'map'),
    { ...row('known', 'list', 11, 'tent'), lineChar: '1:7' },
    { ...row('gone', 'list', 11, 'tent'), gone: true },
  ]
  const keys = placeByPhoneRule({
    content,
    chars: lineCharsOf(doc.getText('body')),
    title: null,
    rows,
  })
  expect(Object.fromEntries(keys)).toEqual({
    list: '1:0',
    tent: '1:7',
    'second map': '1:24',
    'moved map': '1:16',
  })
})
