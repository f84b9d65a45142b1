import { existsSync } from 'node:fs'
import { rm } from 'node:fs/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import {
  ATTACHMENT_MAX_BYTES,
  ORIGINAL_ATTACHMENT_MAX_BYTES,
  VIDEO_UPLOAD_MAX_BYTES,
} from '@fendles/core/ids/limits'
import { attachments, recordings } from '@fendles/core/schema/noteTables'
import { serveStatic } from '@hono/node-server/serve-static'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { accountRows } from '../storage/accountRows'
import { permittedAccount } from './fileAddresses'
import { filePath, incomingFolder } from './filePlaces'
import { type Received, receiveBytes, TooLargeError } from './receiveBytes'
import type { StoredFile } from './storedFiles'

/** Where the bytes go and come from, at addresses that the API hands out. */
export function storageRoutes(context: ServerContext) {
  const { files, settings, wakeUps } = context
  const routes = new Hono()

  async function permitted(c: Context, use: 'read' | 'write') {
    const id = c.req.param('id') ?? ''
    const permission = c.req.query('permission') ?? ''
    const account = await permittedAccount(context, { permission, id, use })
    const file = account ? files.find(account, id) : undefined
    return account && file ? { account, file } : null
  }

  routes.put('/:id', async (c) => {
    const access = await permitted(c, 'write')
    if (!access) {
      return c.json({ error: 'link_expired', message: 'This upload link has run out.' }, 403)
    }
    const { account, file } = access
    const path = filePath(settings.dataFolder, account, file)
    const original = file.announced?.original
    const mayReplace = !original && c.req.header('if-none-match') !== '*'
    if (!mayReplace && file.received && existsSync(path)) {
      return c.json({ error: 'already_there', message: 'This file is already stored.' }, 412)
    }
    const isAnnounced = ({ sha256, byteSize }: Received) =>
      !original || (sha256 === original.sha256 && byteSize === original.byteSize)
    try {
      const received = await receiveBytes(c.req.raw.body, {
        path,
        incoming: incomingFolder(settings.dataFolder),
        maxBytes: maxBytesOf(file),
        accept: isAnnounced,
      })
      if (!received) files.mismatched(account, file.id)
      // The person may have deleted their account meanwhile.
      else if (!files.received(account, file.id, received)) await rm(path, { force: true })
      else if (file.belongsTo === 'attachment') tellDevices(context, account, file, received)
    } catch (error) {
      if (!(error instanceof TooLargeError)) throw error
      return c.json({ error: 'too_large', message: 'This file is too large.' }, 413)
    }
    wakeUps.wake(account)
    return c.json({})
  })

  routes.get('/:id', async (c) => {
    const access = await permitted(c, 'read')
    if (!access?.file.received) return c.notFound()
    const { account, file } = access
    const serve = serveStatic({
      path: filePath(settings.dataFolder, account, file),
      onFound: () => {
        c.header('content-type', file.mime)
        // The types that are let in can't run, and no browser may guess another one.
        c.header('x-content-type-options', 'nosniff')
        c.header('cache-control', 'private, max-age=3600')
      },
    })
    const answer = await serve(c, async () => {})
    return answer ?? c.notFound()
  })
  return routes
}

function maxBytesOf({ announced, belongsTo }: StoredFile): number {
  if (announced?.kind === 'video' || belongsTo === 'recording') return VIDEO_UPLOAD_MAX_BYTES
  return announced?.original ? ORIGINAL_ATTACHMENT_MAX_BYTES : ATTACHMENT_MAX_BYTES
}

function tellDevices(
  { db }: ServerContext,
  account: string,
  file: StoredFile,
  { byteSize }: Received,
): void {
  accountRows(db, account).save(attachments, {
    id: file.id,
    item_id: file.noteId,
    filename: file.announced?.filename ?? null,
    byte_size: byteSize,
    ordinal: file.ordinal,
    created_at: isoNow(new Date(file.createdAt)),
  })
}

/** Joins a stored sound to its recording, and says whether it could. */
export function linkRecordingSound(
  { db, files }: ServerContext,
  account: string,
  recordingId: string,
): boolean {
  const file = files.find(account, recordingId)
  if (!file?.received) return false
  const changes = { audio_uploaded: true, updated_at: isoNow() }
  return accountRows(db, account).update(recordings, recordingId, changes)
}
