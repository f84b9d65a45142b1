import { expect, test } from 'vitest'
import { type OverflowMenuThing, overflowMenuRows } from './overflowMenu'

const menus: [string, OverflowMenuThing, string[]][] = [
  ['a note', { kind: 'Notes' }, ['Move to fendle', 'Delete']],
  [
    'a read book',
    { kind: 'Books', state: 'read', stateApplied: true, canEdit: true },
    ['Add to fendle', 'Not read', 'Edit', 'Delete'],
  ],
  [
    'a product under consideration',
    { kind: 'Products', state: 'considering' },
    ['Add to fendle', 'Mark owned', 'Not considering', 'Delete'],
  ],
  [
    'an archived article',
    { kind: 'Articles', state: 'read', archived: true, hasLink: true },
    ['Add to fendle', 'Put back', 'Copy link', 'Delete'],
  ],
  [
    'a website',
    { kind: 'Websites', hasLink: true },
    ['Add to fendle', 'Open in Safari', 'Copy link', 'Delete'],
  ],
  ['a made recipe', { kind: 'Recipes', state: 'made' }, ['Add to fendle', 'Delete']],
]

test.each(menus)('the menu of %s', (_name, thing, labels) => {
  expect(overflowMenuRows(thing).map(({ label }) => label)).toEqual(labels)
})
