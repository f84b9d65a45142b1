import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { Job, Jobs } from '../jobs/jobs'
import { OF_THING_SQL } from '../mentions/mention'
import type { Mentions } from '../mentions/mentions'
import { isAiAllowed } from '../people/personSettings'
import type { Sources } from '../sources/sources'
import { type Database, transaction } from '../storage/database'

type Parts = { db: Database; jobs: Jobs; sources: Sources; mentions: Mentions }

export type EarlierPages = ReturnType<typeof createEarlierPages>

/**
 * Earlier versions of the server didn't look for recipes. Notes from that time are read once more if their text, pages or
 * files may contain a recipe.
 */
export function createEarlierPages({ db, jobs, sources, mentions }: Parts) {
  const isNew = !db
    .prepare(Sql`SELECT 1 FROM sqlite_schema WHERE name = 'pages_before_recipes'`)
    .get()
  db.exec(Sql`CREATE TABLE IF NOT EXISTS pages_before_recipes (
    account TEXT NOT NULL, id TEXT NOT NULL, PRIMARY KEY (account, id)) STRICT, WITHOUT ROWID`)
  if (isNew) {
    // Earlier tables for the same purpose.
    db.exec(Sql`DROP TABLE IF EXISTS earlier_pages; DROP TABLE IF EXISTS pages_before_places`)
    db.exec(Sql`INSERT INTO pages_before_recipes
      SELECT account, id FROM note_sources
        WHERE deleted_at IS NULL AND read_status IN ('read', 'partial')
      UNION SELECT account, item_id FROM named_things WHERE ${OF_THING_SQL}
      UNION SELECT account, id FROM items WHERE deleted_at IS NULL AND content LIKE '%ingredients%'
      UNION SELECT account, item_id FROM file_words WHERE words LIKE '%ingredients%'`)
  }
  const all = db.prepare(
    Sql`SELECT account, id FROM pages_before_recipes WHERE account = ifnull(?, account)`,
  )
  const find = db.prepare(Sql`SELECT 1 FROM pages_before_recipes WHERE account = ? AND id = ?`)
  const forget = db.prepare(Sql`DELETE FROM pages_before_recipes WHERE account = ? AND id = ?`)

  return {
    readWaiting(only: AccountId | null = null): void {
      transaction(db, () => {
        for (const { account, id } of all.all(only)) {
          const owner = idFrom<AccountId>(String(account))
          jobs.addNew({ kind: 'read_again', account: owner, subject: String(id) })
        }
      })
    },

    /**
     * Reads a note's web page again. For notes from earlier versions, also reads the links in their
     * text.
     */
    async readAgain(job: Job, stopped: AbortSignal): Promise<void> {
      const { account, subject } = job
      if (!isAiAllowed(db, account)) return
      const failure = await sources.lookAgain(job, stopped)
      if (!find.get(account, subject)) return
      await mentions.readLinksAgain(job, stopped)
      // After a network error, the page is tried again when the server next starts.
      if (!failure || !['timeout', 'network_error'].includes(failure.reason))
        forget.run(account, subject)
    },
  }
}
