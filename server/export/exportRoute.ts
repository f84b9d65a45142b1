import { Readable } from 'node:stream'
import type { AccountId } from '@fendles/core/ids/recordId'
import { exportFormatSchema } from '@fendles/core/wire/export'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { QueueFullError } from '../people/createFairQueue'
import type { SignedInEnv } from '../people/signedIn'
import { accountRows } from '../storage/accountRows'
import { exportLibrary } from './exportLibrary'

/** The limit for each person. Further exports would make each other wait so long that some connections break off. */
const MAX_CONCURRENT_EXPORTS = 2

export function exportRoute({ db, files, settings }: ServerContext) {
  const underWay = new Map<AccountId, number>()
  return new Hono<SignedInEnv>().get('/', (c) => {
    const format = exportFormatSchema.parse(c.req.query('format'))
    const rows = accountRows(db, c.get('userId'))
    const others = underWay.get(rows.account) ?? 0
    if (others === MAX_CONCURRENT_EXPORTS) throw new QueueFullError()
    underWay.set(rows.account, others + 1)
    const library = { rows, files, settings, checkSession: c.get('checkSession') }
    const archive = exportLibrary(library, format).once('close', () => {
      const left = (underWay.get(rows.account) ?? 1) - 1
      if (left > 0) underWay.set(rows.account, left)
      else underWay.delete(rows.account)
    })
    const body = Readable.toWeb(archive) as ReadableStream
    return c.body(body, 200, { 'content-type': 'application/zip' })
  })
}
