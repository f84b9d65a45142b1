import { Sql } from '@fendles/core/schema/sql'
import { openLibraryFile } from '../client/database/testLibrary'
import { searchHere } from '../client/search/searchHere'
import { generatedLibrary, LIBRARY_FILE } from './generateLibrary'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'

const LIMIT = 20

const db = openLibraryFile(await generatedLibrary('full'), LIBRARY_FILE)
// Nearly every note in this library contains these words, so a search finds far more than in a real library.
for (const [text, match] of [
  ['t', '"t"*'],
  ['tomato', '"tomato"*'],
  ['tomato sou', '"tomato"* "sou"*'],
] as const) {
  const times = await mediansInTurn(15, [
    () => searchHere(db, { text }, { limit: LIMIT }),
    () =>
      db.getAll(
        Sql`SELECT rowid FROM items_fts WHERE items_fts MATCH ?
        ORDER BY bm25(items_fts) LIMIT ?`,
        [match, LIMIT],
      ),
  ])
  reportRatio(`notes, tasks, places and people for "${text}", against the bare index`, times)
}
await db.close()
