/*
 * Gives a signed-in person's devices the Librarian's runs, as a list of the latest ones or singly
 * by id, in the same wire shape.
 */
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../../context'
import type { SignedInEnv } from '../../people/signedIn'
import { accountRows } from '../../storage/accountRows'
import { agent_runs } from '../../storage/serverTables'
import { latestRuns, runForDevice } from './agentRuns'

export function agentRunRoutes({ db }: ServerContext) {
  return new Hono<SignedInEnv>()
    .get(paths.librarian.runs, (c) =>
      c.json({ runs: latestRuns(accountRows(db, c.get('userId'))) }),
    )
    .get(paths.librarian.run(':id'), (c) => {
      // The lookup goes through the session's account, and an id without a row there gets a 404.
      const run = accountRows(db, c.get('userId')).find(agent_runs, c.req.param('id') ?? '')
      return run ? c.json(runForDevice(run)) : c.notFound()
    })
}
