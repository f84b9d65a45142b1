import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { createCompleteness } from '../database/completeness'
import type { LibrarySession, LibraryWorker } from '../sync/libraryWorker'
import { createPacedWork } from '../sync/pacedWork'
import { countNotesOnFendles } from './countNotesOnFendles'

/** Typing changes a note several times a second, so counts are updated at most once a second. */
const PACE = { restMs: 1000, retryFirstMs: 1000, retryMaxMs: 60_000 }

const IS_OUT_OF_DATE_SQL = Sql`SELECT 1 WHERE EXISTS (SELECT 1 FROM uncounted_rows)
  OR NOT EXISTS (SELECT 1 FROM fendle_counts) AND EXISTS (SELECT 1 FROM categories)`

/** Keeps the note counts of fendles up to date. */
export function createNoteCounter({ db, onError }: LibrarySession): LibraryWorker {
  const completeness = createCompleteness(db)
  const stops: (() => void)[] = []

  const counting = createPacedWork(async () => {
    try {
      if (await db.get(IS_OUT_OF_DATE_SQL)) await db.writeTransaction(countNotesOnFendles)
    } catch (error) {
      onError('counting fendles', error)
      throw error
    }
  }, PACE)

  function countWhenComplete(): void {
    if (completeness.isComplete([notes.name, noteFilings.name])) counting.ask()
  }

  return {
    start(): void {
      const tables = ['uncounted_rows', 'categories']
      stops.push(db.onChange(tables, countWhenComplete), completeness.subscribe(countWhenComplete))
      countWhenComplete()
    },

    stop(): Promise<void> {
      for (const stop of stops.splice(0)) stop()
      return counting.stop()
    },
  }
}
