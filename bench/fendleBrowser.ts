import { Sql } from '@fendles/core/schema/sql'
import type { LibraryDatabase } from '../client/database/port'
import { openLibraryFile } from '../client/database/testLibrary'
import { countNotesOnFendles } from '../client/library/countNotesOnFendles'
import { fendleCountsRead } from '../client/reads/fendles/fendleCounts'
import { fendleTreeRead } from '../client/reads/fendles/fendleTree'
import { pinnedFendlesRead, pinnedNotesRead } from '../client/reads/fendles/pins'
import { readOnce } from '../client/reads/makeRead'
import { buildFendleTree } from '../core/fendles/fendleTree'
import { generatedLibrary, LIBRARY_FILE } from './generateLibrary'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'

const full = openLibraryFile(await generatedLibrary('full'), LIBRARY_FILE)
const fewNotes = openLibraryFile(await generatedLibrary('few-notes'), LIBRARY_FILE)

const opening = await mediansInTurn(50, [() => openBrowser(full), () => openBrowser(fewNotes)])
reportRatio(
  'fendle browser with 50,000 notes, against 5,000 on the same fendles (goal: 2)',
  opening,
)

const counting = await mediansInTurn(15, [() => countAgain(full), () => countAgain(fewNotes)])
reportRatio('updating the counts of fendles with 50,000 notes, against 5,000', counting)
for (const db of [full, fewNotes]) await db.close()

async function openBrowser(db: LibraryDatabase): Promise<void> {
  const [tree] = await Promise.all([
    readOnce(db, fendleTreeRead()),
    readOnce(db, fendleCountsRead()),
    readOnce(db, pinnedFendlesRead()),
    readOnce(db, pinnedNotesRead()),
  ])
  buildFendleTree(tree)
}

async function countAgain(db: LibraryDatabase): Promise<void> {
  await db.execute(Sql`INSERT INTO uncounted_rows VALUES ('note-7'), ('fendle-1000')`)
  await db.writeTransaction(countNotesOnFendles)
}
