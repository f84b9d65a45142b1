import { expect, test } from 'vitest'
import { type OverflowMenuThing, overflowMenuRows } from './overflowMenu'

const menus: [string, OverflowMenuThing, string[]][] = [
  ['a note', { kind: 'note' }, ['Move to fendle', 'Delete']],
  [
    'a read book',
    { kind: 'book', state: 'read', canEdit: true },
    ['Add to fendle', 'Abandoned', 'Not read', 'Edit', 'Delete'],
  ],
  [
    'a product under consideration',
    { kind: 'product', state: 'considering' },
    ['Add to fendle', 'Mark owned', 'Not considering', 'Delete'],
  ],
  [
    'a series',
    { kind: 'movie_tv', attributes: { subtype: 'series' } },
    ['Add to fendle', 'Watching', 'Delete'],
  ],
  [
    'an archived article',
    { kind: 'article_paper', state: 'read', archived: true, hasLink: true },
    ['Add to fendle', 'Put back', 'Copy link', 'Delete'],
  ],
  [
    'a website',
    { kind: 'website', hasLink: true, canRename: true, browser: 'Safari' },
    ['Add to fendle', 'Open in Safari', 'Rename', 'Copy link', 'Delete'],
  ],
  ['a made recipe', { kind: 'recipe', state: 'made' }, ['Add to fendle', 'Delete']],
]

test.each(menus)('shows the menu of %s', (_name, thing, labels) => {
  expect(overflowMenuRows(thing).map(({ label }) => label)).toEqual(labels)
})
