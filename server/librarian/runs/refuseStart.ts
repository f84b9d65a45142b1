/*
 * Decides whether a person's request may start a Librarian run, and builds the error response if
 * not. It checks the AI setting first, then looks for an unfinished run of the same kind, and last
 * counts recent starts.
 */
import { isoNow } from '@fendles/core/dates/rowTime'
import { Sql } from '@fendles/core/schema/sql'
import type { Context } from 'hono'
import type { ServerContext } from '../../context'
import { aiNotAllowed } from '../../people/aiNotAllowed'
import { isAiAllowed } from '../../people/personSettings'
import type { SignedInEnv } from '../../people/signedIn'
import { accountRows } from '../../storage/accountRows'
import { agent_runs } from '../../storage/serverTables'
import { unfinishedRuns } from './agentRuns'

const MAX_PER_HOUR = 5
const HOUR_MS = 3600_000

/** Null if the person may start a run of this kind now. */
export function refuseStart(
  c: Context<SignedInEnv>,
  { db }: Pick<ServerContext, 'db'>,
  kind: string,
): Response | null {
  const account = c.get('userId')
  const rows = accountRows(db, account)
  if (!isAiAllowed(db, account)) return aiNotAllowed(c)
  if (unfinishedRuns(rows, kind).length > 0) {
    return c.json(
      { error: 'already_running', message: 'The Librarian is already working on this.' },
      409,
    )
  }
  // Runs with another trigger don't use up the limit, but failed ones that the person started do.
  const asked = Sql`"kind" = ? AND "trigger" = 'person' AND "started_at" > ?`
  const since = isoNow(new Date(Date.now() - HOUR_MS))
  const latest = { order: Sql`"started_at" DESC`, limit: MAX_PER_HOUR }
  // The fifth-newest start in the past hour, or undefined if there were fewer.
  const oldest = rows.first(agent_runs, latest, asked, kind, since)[MAX_PER_HOUR - 1]
  if (!oldest) return null
  // A new start is possible once that one is an hour old: if it began 50 minutes ago, the wait is
  // 600 seconds.
  const retryAfterMs = Date.parse(oldest.started_at) + HOUR_MS - Date.now()
  const retryAfterSeconds = Math.ceil(retryAfterMs / 1000)
  const message = 'The Librarian has done this several times in the past hour.'
  return c.json({ error: 'rate_limited', message, retryAfterSeconds }, 429)
}
