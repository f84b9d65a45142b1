import { Readable } from 'node:stream'
import type { AccountId } from '@fendles/core/ids/recordId'
import { exportFormatSchema } from '@fendles/core/wire/export'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { QueueFullError } from '../people/createFairQueue'
import type { SignedInEnv } from '../people/signedIn'
import { accountRows } from '../storage/accountRows'
import { exportLibrary } from './exportLibrary'

/** The limit for each person. More exports at once would be so slow that some downloads time out. */
const MAX_CONCURRENT_EXPORTS = 2

export function exportRoute({ db, files, settings }: ServerContext) {
  const runningExports = new Map<AccountId, number>()
  return new Hono<SignedInEnv>().get('/', (c) => {
    const format = exportFormatSchema.parse(c.req.query('format'))
    const rows = accountRows(db, c.get('userId'))
    const running = runningExports.get(rows.account) ?? 0
    if (running === MAX_CONCURRENT_EXPORTS) throw new QueueFullError()
    runningExports.set(rows.account, running + 1)
    const library = { rows, files, settings, checkSession: c.get('checkSession') }
    const archive = exportLibrary(library, format).once('close', () => {
      const remaining = (runningExports.get(rows.account) ?? 1) - 1
      if (remaining > 0) runningExports.set(rows.account, remaining)
      else runningExports.delete(rows.account)
    })
    const body = Readable.toWeb(archive) as ReadableStream
    return c.body(body, 200, { 'content-type': 'application/zip' })
  })
}
