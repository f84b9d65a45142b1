import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../../context'
import type { SignedInEnv } from '../../people/signedIn'
import { refuseStart } from '../runs/refuseStart'
import { startPass } from './pass'

/** Lets a person start the Librarian's pass through their library now, instead of waiting for the night. */
export function passRoute(context: ServerContext) {
  return new Hono<SignedInEnv>().post(paths.librarian.runs, (c) => {
    const refusal = refuseStart(c, context, RUN_KINDS.pass)
    return refusal ?? c.json({ runId: startPass(context, c.get('userId'), 'person') })
  })
}
