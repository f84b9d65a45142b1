import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import { aiNotConfigured } from '../../ai/aiNotConfigured'
import type { ServerContext } from '../../context'
import type { SignedInEnv } from '../../people/signedIn'
import { accountRows } from '../../storage/accountRows'
import { transaction } from '../../storage/database'
import { prepared } from '../../storage/prepared'
import { markRebuildStarted } from '../acts/rebuildProposal'
import { startRun } from '../runs/agentRuns'
import { refuseStart } from '../runs/refuseStart'

/** With fewer notes, a person can easily tidy up by hand. */
const MIN_NOTES = 10

type Context = Pick<ServerContext, 'db' | 'jobs'>

export function shapeRoute(context: ServerContext) {
  return new Hono<SignedInEnv>().post(paths.librarian.rebuild, (c) => {
    const account = c.get('userId')
    const refusal = refuseStart(c, context, RUN_KINDS.rebuild)
    if (refusal) return refusal
    if (!context.ai) return aiNotConfigured(c, 503)
    const notes = countNotes(context, account)
    if (notes === 0) {
      return c.json({ error: 'empty_library', message: 'There are no notes yet.' }, 400)
    }
    if (notes < MIN_NOTES) {
      const message = 'There are too few notes yet to give them a new shape.'
      return c.json({ error: 'library_too_small', message }, 400)
    }
    return c.json({ runId: startShape(context, account) })
  })
}

function startShape({ db, jobs }: Context, account: AccountId): string {
  const rows = accountRows(db, account)
  return transaction(db, () => {
    markRebuildStarted(rows)
    const summary = { phase: 'reading' }
    const runId = startRun(rows, { kind: RUN_KINDS.rebuild, trigger: 'person', summary })
    jobs.add({ kind: 'plan_shape', account, subject: runId })
    return runId
  })
}

function countNotes({ db }: Context, account: AccountId): number {
  const sql = Sql`SELECT count(*) AS notes FROM (SELECT 1 FROM items WHERE account = ?
    AND deleted_at IS NULL AND parent_item_id IS NULL AND status <> 'archived' LIMIT ${MIN_NOTES})`
  return Number(prepared(db, sql).get(account)?.notes)
}
