import { openTestLibrary } from '@fendles/client/database/testLibrary'
import { addRows, GONE, linkRow, noteRow, thingRow } from '@fendles/client/database/testRows'
import { readOnce } from '@fendles/client/reads/makeRead'
import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { expect, test } from 'vitest'
import { cardFactsRead, cardThings } from './cardFacts'

test('reads the things of a note with their pictures and coordinates', async () => {
  const db = await openTestLibrary()
  const attributes = { posterUrl: 'https://a.example/poster' }
  await addRows(db, notes, [noteRow({ id: 'trip' }), noteRow({ id: 'words' })])
  await addRows(db, things, [
    thingRow({ id: 'film', kind: 'movie_tv', attributes }),
    thingRow({ id: 'inn', kind: 'place', lat: 59.9, lng: 10.7 }),
    thingRow({ id: 'deleted', kind: 'place', ...GONE }),
  ])
  await addRows(db, thingLinks, [
    linkRow('trip', 'inn'),
    linkRow('trip', 'film'),
    linkRow('trip', 'deleted'),
  ])
  const found = await readOnce(db, cardFactsRead([idFrom('trip'), idFrom('words')]))
  expect(new Map(found.map((facts) => [facts.noteId, cardThings(facts)]))).toEqual(
    new Map([
      [
        'trip',
        [
          {
            kind: 'movie_tv',
            name: 'film',
            pictureUrl: attributes.posterUrl,
            lat: null,
            lng: null,
          },
          { kind: 'place', name: 'inn', pictureUrl: null, lat: 59.9, lng: 10.7 },
        ],
      ],
      ['words', []],
    ]),
  )
  await db.close()
})
