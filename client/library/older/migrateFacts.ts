import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { client_state } from '../../schema/deviceTables'
import type { WriteContext } from '../../writes/runWrite'
import { SNAPSHOT_PREFIX } from '../../writes/tasks/taskActionSnapshot'
import { insertOlderRows } from '../stored/olderRows'
import { isMigratedFact } from '../stored/tableMigration'
import { DRAFT_PREFIX } from './olderDrafts'
import { forEachPage, type OlderFile } from './olderLibrary'
import type { Owner } from './olderOwner'
import { TYPING_PREFIX } from './olderTyping'
import { UPLOAD_PREFIX } from './olderUploads'

/** A library fact. In the older library, their table was called `sync_state`. */
type Fact = { name: string; value: string }

/**
 * Facts that only mattered to the older library, such as how much it had downloaded and what it
 * had sent. The `recipe-action:` facts were used to undo refused recipe changes. They aren't
 * needed, because the server sends those recipes again.
 */
const NOT_MIGRATED =
  /^(?:owner_user_id|old_dates_refill_v1|one_date_fill_v1|calendar_dev_skip_first_pull)$|^(?:pull_|initial_pull_|first_pull_|recipe-outbox-order|task-action-order:|recipe-action:|carried-from:|uploaded-file:)/

/** Leaves out facts about files, typing and drafts, which are migrated in another form. */
const MIGRATED_AS_FACTS_SQL = joinSql(
  [UPLOAD_PREFIX, TYPING_PREFIX, DRAFT_PREFIX].map(
    (prefix) => Sql`key NOT GLOB ${quoteText(`${prefix}*`)}`,
  ),
  ' AND ',
)

/** Doesn't replace facts that this library already has. */
export async function migrateFacts(
  ctx: WriteContext,
  file: OlderFile,
  owner: Owner,
): Promise<void> {
  await forEachPage(file, { table: 'sync_state', where: MIGRATED_AS_FACTS_SQL }, async (rows) => {
    const facts = rows
      .map(({ key, value }) => ({ name: String(key), value: String(value ?? '') }))
      .filter(({ name }) => isMigratedFact(name) && !NOT_MIGRATED.test(name))
      .flatMap((fact) => toCurrentFacts(fact, owner))
    await insertOlderRows(ctx.tx, client_state, facts)
  })
}

const pairSchema = z.tuple([z.string(), z.string()])

/** Gives the snapshots of task actions their current names. Leaves out those of other accounts. */
function toCurrentFacts(fact: Fact, owner: Owner): Fact[] {
  const { name, value } = fact
  const pair = name.startsWith(SNAPSHOT_PREFIX) && name.slice(SNAPSHOT_PREFIX.length)
  const [account, opId] = pairSchema.safeParse(parsedJson(pair)).data ?? []
  if (account === undefined) return [fact]
  return owner.ids.includes(account) ? [{ name: SNAPSHOT_PREFIX + opId, value }] : []
}
