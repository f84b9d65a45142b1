import { exportFormatSchema } from '@fendles/core/wire/export'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { accountRows } from '../storage/accountRows'
import { exportLibrary } from './exportLibrary'

export function exportRoute({ db, files, settings }: ServerContext) {
  return new Hono<SignedInEnv>().get('/', (c) => {
    const format = exportFormatSchema.parse(c.req.query('format'))
    const rows = accountRows(db, c.get('userId'))
    const library = { rows, files, settings, checkSession: c.get('checkSession') }
    return c.body(exportLibrary(library, format), 200, { 'content-type': 'application/zip' })
  })
}
