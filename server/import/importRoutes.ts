import { markdownPreviewSplit } from '@fendles/core/note-text/preview'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import {
  commitImportRequestSchema,
  type ImportBatch,
  type ImportBatchResponse,
  importBatchSchema,
} from '@fendles/core/wire/imports'
import { paths } from '@fendles/core/wire/paths'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { notFound } from '../notFound'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { prepared } from '../storage/prepared'
import { import_batches, import_notes } from '../storage/serverTables'
import { newPairingCode } from './pairingCodes'
import { removeBatch } from './removeBatch'

const MAX_PREVIEW_NOTES = 10
const MAX_BATCHES = 20

type BeginningOfNote = { id: string; title: string | null; beginning: string }

/** Routes for reviewing notes that were sent with a code, and for importing them. */
export function importRoutes({ db, jobs }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  routes.post(paths.imports.pairingCodes, (c) => c.json(newPairingCode(db, c.get('userId'))))

  routes.get(paths.imports.latest, (c) => {
    const rows = accountRows(db, c.get('userId'))
    const [batch] = rows.first(
      import_batches,
      { order: Sql`"created_at" DESC`, limit: 1 },
      Sql`TRUE`,
    )
    return c.json(batch ? batchOf(batch) : null)
  })

  routes.get(paths.imports.open, (c) => {
    const rows = accountRows(db, c.get('userId'))
    const isOpen = Sql`"status" = 'committing' OR ("status" = 'staged' AND "staged" > 0)`
    const newest = { order: Sql`"created_at" DESC`, limit: MAX_BATCHES }
    return c.json(rows.first(import_batches, newest, isOpen).map(batchOf))
  })

  routes.get(paths.imports.batch(':id'), (c) => {
    const rows = accountRows(db, c.get('userId'))
    const batch = rows.find(import_batches, c.req.param('id') ?? '')
    if (!batch) return batchGone(c)
    const answer: ImportBatchResponse = { batch: batchOf(batch), ...notesOf(rows, batch.id) }
    return c.json(answer)
  })

  routes.delete(paths.imports.batch(':id'), async (c) => {
    const rows = accountRows(db, c.get('userId'))
    const batch = rows.find(import_batches, c.req.param('id') ?? '')
    if (batch?.status !== 'staged') return batchGone(c)
    await removeBatch(rows, batch.id)
    return c.json({})
  })

  routes.post(paths.imports.commit(':id'), async (c) => {
    const { folderCategories } = await readBody(c, commitImportRequestSchema)
    const account = c.get('userId')
    const rows = accountRows(db, account)
    const batch = rows.find(import_batches, c.req.param('id') ?? '')
    if (!batch || batch.status === 'parsing') return batchGone(c)
    // The import has already started, perhaps on another device. It keeps the `folderCategories`
    // that it was started with.
    if (batch.status !== 'staged' && batch.status !== 'failed') return c.json({}, 202)
    // If the import has failed before, the notes in folders may already have left the batch.
    const hadFolders = batch.makes_fendles === 1
    const makesFendles = folderCategories && (hadFolders || hasFolders(rows, batch.id))
    const changes = { status: 'committing', makes_fendles: makesFendles }
    transaction(db, () => {
      rows.update(import_batches, batch.id, changes)
      jobs.add({ kind: 'import_notes', account, subject: batch.id })
    })
    return c.json({}, 202)
  })

  return routes
}

function hasFolders(rows: AccountRows, batchId: string): boolean {
  const one = { order: Sql`"folder" DESC`, limit: 1 }
  return rows.first(import_notes, one, Sql`"batch_id" = ? AND "folder" <> ''`, batchId).length > 0
}

function batchOf(batch: StoredRow<typeof import_batches>): ImportBatch {
  const { id, status, staged, duplicates, imported, skipped_empty: skippedEmpty } = batch
  const counts = { staged, duplicates, imported, skippedEmpty }
  return importBatchSchema.parse({ id, status, createdAt: batch.created_at, counts })
}

function notesOf(
  { db, account }: AccountRows,
  batchId: string,
): Pick<ImportBatchResponse, 'folders' | 'preview'> {
  const ofBatch = Sql`FROM import_notes WHERE account = ? AND batch_id = ?`
  const folders = prepared(
    db,
    Sql`SELECT folder AS name, count(*) AS count ${ofBatch} GROUP BY folder`,
  ).all(account, batchId)
  // Only the beginning of each note, because some are as long as books.
  const firstNotes = prepared(
    db,
    Sql`SELECT id, title, substr(content, 1, 2000) AS beginning ${ofBatch}
      ORDER BY position LIMIT ${MAX_PREVIEW_NOTES}`,
  ).all(account, batchId)
  return {
    folders: folders as ImportBatchResponse['folders'],
    preview: (firstNotes as BeginningOfNote[]).map(({ id, title, beginning }) => {
      const { first, rest } = markdownPreviewSplit(beginning)
      return title === null
        ? { id, title: first, excerpt: rest }
        : { id, title, excerpt: [first, rest].filter(Boolean).join(' ') }
    }),
  }
}

function batchGone(c: Context) {
  return notFound(c, 'These notes are no longer waiting. Send them again.')
}
