import { existsSync } from 'node:fs'
import { FILE_MAX_BYTES, VIDEO_UPLOAD_MAX_BYTES } from '@fendles/core/limits/limits'
import { serveStatic } from '@hono/node-server/serve-static'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { permittedAccount } from './fileAddresses'
import { filePath, partPath, picturePath } from './filePaths'
import { markFileArrived } from './markFileArrived'
import { arrivedBytes, receiveBytes, TooLargeError } from './receiveBytes'
import type { StoredFile } from './storedFiles'

/** Serves the addresses that `fileAddress` creates, and pictures from web pages. */
export function storageRoutes(context: ServerContext) {
  const { files, pagePictures, people, settings, wakeUps } = context
  const routes = new Hono()

  async function permitted(c: Context, use: 'read' | 'write') {
    const id = c.req.param('id') ?? ''
    const permission = c.req.query('permission') ?? ''
    const account = await permittedAccount(context, { permission, id, use })
    const file = account ? files.find(account, id) : undefined
    return account && file ? { account, file } : null
  }

  const linkExpired = (c: Context) =>
    c.json({ error: 'link_expired', message: 'This upload link has expired.' }, 403)

  routes.put('/:id', async (c) => {
    const access = await permitted(c, 'write')
    if (!access) return linkExpired(c)
    const { account, file } = access
    const path = filePath(settings.dataFolder, account, file)
    // The phone repeats an upload if it got no response. Stored files never change, so there is nothing to do.
    if (file.received && existsSync(path)) return c.json({})
    const part = partPath(settings.dataFolder, account, file)
    const from = Number(c.req.query('from') ?? 0)
    // The part may have been deleted since the device asked for this address. It then asks again.
    if (!(from <= (await arrivedBytes(part)))) return linkExpired(c)
    const announcedSize = file.announced?.byteSize
    // The account may be deleted during a large upload.
    const accountExists = () => people.ownerOf(account) !== undefined
    try {
      const received = await receiveBytes(c.req.raw.body, {
        path,
        part,
        resumable: { from },
        maxBytes: maxBytesOf(file),
        accept: ({ byteSize }) =>
          accountExists() && (announcedSize === undefined || byteSize === announcedSize),
        arrived: (bytes) => markFileArrived(context, account, { id: file.id, received: bytes }),
      })
      // A new attachment that was deleted during the upload isn't kept. If the deletion is undone later, a device
      // uploads the file again.
      const isWanted = accountExists() && files.find(account, file.id) !== undefined
      if (!isWanted) return linkExpired(c)
      if (!received) {
        const message = 'This is not the file that was announced.'
        return c.json({ error: 'other_file', message }, 409)
      }
    } catch (error) {
      if (error instanceof TooLargeError) return tooLarge(c)
      throw error
    }
    wakeUps.wake(account)
    return c.json({})
  })

  routes.get('/pictures/:id', (c) => {
    const picture = pagePictures.find(c.req.param('id'))
    if (!picture) return c.notFound()
    const { account, id, mime } = picture
    const path = picturePath(settings.dataFolder, account, id)
    // The file at an address never changes, and devices also need it offline.
    return serveFile(c, { path, mime, caching: 'max-age=31536000, immutable' })
  })

  routes.get('/:id', async (c) => {
    const access = await permitted(c, 'read')
    if (!access?.file.received) return c.notFound()
    const { account, file } = access
    return serveFile(c, { path: filePath(settings.dataFolder, account, file), mime: file.mime })
  })
  return routes
}

type ServedFile = { path: string; mime: string; caching?: string }

/** Files that people added aren't cached, because the browser's copies would stay after signing out. */
export async function serveFile(c: Context, { path, mime, caching = 'no-store' }: ServedFile) {
  const serve = serveStatic({
    path,
    onFound: () => {
      c.header('content-type', mime)
      // None of the accepted types can run scripts, so browsers must not guess another type.
      c.header('x-content-type-options', 'nosniff')
      c.header('content-security-policy', "default-src 'none'; frame-ancestors 'self'")
      c.header('cache-control', `private, ${caching}`)
    },
  })
  const answer = await serve(c, async () => {})
  return answer ?? c.notFound()
}

export function maxBytesOf({
  announced,
  belongsTo,
}: Pick<StoredFile, 'announced' | 'belongsTo'>): number {
  const isLong = announced?.kind === 'video' || belongsTo === 'recording'
  return isLong ? VIDEO_UPLOAD_MAX_BYTES : FILE_MAX_BYTES
}

export function tooLarge(c: Context) {
  return c.json({ error: 'too_large', message: 'This file is too large.' }, 413)
}
