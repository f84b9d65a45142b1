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
/**
 * An export that nobody has read from for this long makes room for a new one. Its device has probably lost the network,
 * which the server may notice only after a quarter of an hour.
 */
const STALLED_AFTER_MS = 30_000

export function exportRoute({ db, files, settings }: ServerContext) {
  const runningExports = new Map<Readable, { account: AccountId; readAt: number }>()
  return new Hono<SignedInEnv>().get('/', (c) => {
    const format = exportFormatSchema.parse(c.req.query('format'))
    const rows = accountRows(db, c.get('userId'))
    const own = [...runningExports].filter(([, { account }]) => account === rows.account)
    if (own.length >= MAX_CONCURRENT_EXPORTS) {
      const stalledSince = Date.now() - STALLED_AFTER_MS
      const [stalled] = own.find(([, { readAt }]) => readAt < stalledSince) ?? []
      if (!stalled) throw new QueueFullError()
      runningExports.delete(stalled)
      stalled.destroy()
    }
    const library = { rows, files, settings, checkSession: c.get('checkSession') }
    const archive = exportLibrary(library, format)
    const noticeReading = () =>
      runningExports.set(archive, { account: rows.account, readAt: Date.now() })
    noticeReading()
    const body = Readable.toWeb(archive) as ReadableStream
    archive.on('data', noticeReading).once('close', () => runningExports.delete(archive))
    return c.body(body, 200, { 'content-type': 'application/zip' })
  })
}
