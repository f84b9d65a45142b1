import { idFrom } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { expect, test } from 'vitest'
import { thingHighlights } from './thingHighlights'

const CONTENT = 'Read Dune in Lisbon'

test.each<[string, ThingKind, number | null, string, string | null]>([
  ['a book', 'book', 5, 'Dune', 'Dune'],
  ['a book whose name has moved in the text', 'book', 0, 'Dune', 'Dune'],
  ['a place whose name was edited in the text', 'place', 13, 'Lissabon', null],
  ['a task', 'task', 0, CONTENT, null],
  ['a thing that the text doesn’t name', 'person', null, '', null],
])(
  'highlights the right words, or none, for %s',
  (_what, kind, anchorStart, anchorText, marked) => {
    const anchorEnd = anchorStart === null ? null : anchorStart + anchorText.length
    const thing = {
      thingId: idFrom('a'),
      kind,
      link: { anchorStart, anchorEnd, anchorText, anchorHash: null },
    }
    expect(
      thingHighlights(CONTENT, [thing]).map(({ from, to }) => CONTENT.slice(from, to)),
    ).toEqual(marked === null ? [] : [marked])
  },
)
