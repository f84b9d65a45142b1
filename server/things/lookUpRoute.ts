import { isoNow } from '@fendles/core/dates/rowTime'
import type { ThingId } from '@fendles/core/ids/recordId'
import { things } from '@fendles/core/schema/things'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import {
  type LookUpAgainAnswer,
  type LookUpAgainRequest,
  lookUpAgainRequestSchema,
} from '@fendles/core/wire/lookUpAgain'
import { paths } from '@fendles/core/wire/paths'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { notFound } from '../notFound'
import type { Thing } from '../operations/thingOf'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { QueueFullError } from '../people/createFairQueue'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { checkPrice } from './checkPrice'
import { checkProviders, matchFilm } from './lookUpFilm'
import { createLookUpLimits } from './lookUpLimits'

const KIND_OF_PART: Record<LookUpAgainRequest['part'], ThingKind> = {
  match: 'movie_tv',
  providers: 'movie_tv',
  price: 'product',
}

type LookUp = { rows: AccountRows; thing: Thing; request: LookUpAgainRequest }

/**
 * Looks up details of a thing again in an outside source. Devices send the thing's id, never an address, and receive
 * new details through sync.
 */
export function lookUpRoute(context: ServerContext) {
  const { db, films, wakeUps } = context
  const routes = new Hono<SignedInEnv>()
  const limits = createLookUpLimits()

  const gone = (c: Context) => notFound(c, 'This is no longer in your library.')

  function tooMany(c: Context) {
    c.header('retry-after', '60')
    return c.json({ error: 'too_many', message: 'Too many look-ups. Try again later.' }, 429)
  }

  /**
   * Returns a function that saves any new details. Null if the chosen film doesn't have
   * the thing's name.
   */
  function lookUp({ rows, thing, request }: LookUp, stopped: AbortSignal) {
    if (request.part === 'price') return checkPrice({ ...context, rows }, thing, stopped)
    if (!films) return () => REFUSED
    const filmContext = { ...context, rows, films }
    return request.part === 'match'
      ? matchFilm(filmContext, thing, request, stopped)
      : checkProviders(filmContext, thing, request, stopped)
  }

  routes.post(paths.thing.lookUpAgain(':id'), async (c) => {
    const request = await readBody(c, lookUpAgainRequestSchema)
    const rows = accountRows(db, c.get('userId'))
    const id = c.req.param('id') as ThingId
    // Without the permission for AI, the server doesn't ask any other services either.
    if (!isAiAllowed(db, rows.account)) return aiNotAllowed(c)
    const thing = rows.find(things, id)
    if (thing?.deleted_at !== null) return gone(c)
    const answer = (found: LookUpAgainAnswer) => c.json(found)
    if (thing.kind !== KIND_OF_PART[request.part]) {
      return answer({ status: 'not_supported' })
    }

    // Picking a film directly follows a look-up, so it is never refused as `just_checked`.
    const subject = request.pick ? '' : `${id} ${request.part} ${thing.name}`
    const attempt = limits.begin(rows.account, subject)
    if (attempt.refusal === 'just_checked') return answer({ status: 'just_checked' })
    if (attempt.refusal === 'too_many') return tooMany(c)
    let isFinal = false
    try {
      const write = await lookUp({ rows, thing, request }, c.req.raw.signal)
      if (!write) {
        const message = 'This film has another name.'
        return c.json({ error: 'not_a_candidate', message }, 422)
      }
      const found = transaction(db, () => {
        const current = rows.find(things, id)
        return current?.deleted_at === null ? write(current, isoNow()) : null
      })
      if (!found) return gone(c)
      isFinal = subject !== '' && isFinalAnswer(found)
      wakeUps.wake(rows.account)
      return answer(found)
    } catch (error) {
      if (c.req.raw.signal.aborted) return c.body(null)
      if (error instanceof QueueFullError) return tooMany(c)
      throw error
    } finally {
      attempt.end(isFinal)
    }
  })
  return routes
}

const REFUSED: LookUpAgainAnswer = {
  status: 'refused',
  reason: 'not_configured',
  httpStatus: null,
}

function isFinalAnswer(answer: LookUpAgainAnswer): boolean {
  if (answer.status === 'price_checked') return answer.price.status !== 'unreadable'
  return answer.status === 'matched' || answer.status === 'providers_checked'
}
