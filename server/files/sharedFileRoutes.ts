import { attachmentMime } from '@fendles/core/files/filePaths'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import {
  type CopiedOriginal,
  originalKindSchema,
  type PreparedOriginal,
} from '@fendles/core/wire/sharedNoteDetails'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { notFound } from '../notFound'
import type { SignedInEnv } from '../people/signedIn'
import { accessOf } from '../sharing/accessOf'
import { copiedFileGone, findCopiedFile, findOriginal } from './findOriginal'
import { serveFile } from './storageRoutes'

/**
 * Routes for the files of notes that others share with the person, and for files that were copied from any note. Every
 * request checks the person's access again, because a signed URL would keep working after the sharing has ended.
 */
export function sharedFileRoutes(context: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  function originalOf(c: Context<SignedInEnv>) {
    const noteId = idFrom<NoteId>(c.req.param('id') ?? '')
    const kind = originalKindSchema.safeParse(c.req.param('kind')).data
    const id = c.req.param('file') ?? ''
    return kind ? findOriginal(context, c.get('userId'), { id, noteId, kind }) : null
  }

  const gone = (c: Context) => notFound(c, 'This file is no longer there.')

  routes.post(paths.note.prepareMedia(':id', ':kind', ':file'), (c) => {
    const original = originalOf(c)
    if (!original) return gone(c)
    const { noteId, rights, kind, id, mime, received } = original
    const target = { kind: 'note', id: noteId } as const
    const { ownerId, accessRevision } = accessOf(context.db, c.get('userId'), target, rights)
    const prepared: PreparedOriginal = {
      noteId,
      ownerId,
      accessRevision,
      original: {
        kind,
        id,
        byteVersion: received.sha256,
        byteSize: received.byteSize,
        mime,
        contentUrl: paths.note.media(noteId, kind, id),
      },
    }
    return c.json(prepared)
  })

  routes.post(paths.files.prepareCopy(':file'), (c) => {
    const original = findCopiedFile(context, c.get('userId'), c.req.param('file') ?? '')
    if (!original) return copiedFileGone(c)
    const { id, noteId, mime, received, announced } = original
    const copied: CopiedOriginal = {
      id,
      kind: announced.kind,
      mime: attachmentMime(mime),
      filename: announced.filename ?? null,
      byteVersion: received.sha256,
      byteSize: received.byteSize,
      width: announced.width ?? null,
      height: announced.height ?? null,
      durationSec: announced.durationSec ?? null,
      contentUrl: paths.note.media(noteId, 'attachments', id),
    }
    return c.json(copied)
  })

  routes.get(paths.note.media(':id', ':kind', ':file'), (c) => {
    const original = originalOf(c)
    if (!original) return gone(c)
    if (c.req.header('if-match') !== `"${original.received.sha256}"`) {
      return c.json({ error: 'changed', message: 'This file has changed.' }, 409)
    }
    return serveFile(c, original)
  })
  return routes
}
