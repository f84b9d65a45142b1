import {
  readLibraryFact,
  readLibraryFacts,
  writeLibraryFact,
} from '../../database/libraryFactTable'
import { storeRefusal } from '../../upload/refusedWrites'
import { insertStoredOps } from '../../writes/operations'
import { rowsTouchedByOp } from '../../writes/rowsTouchedByOp'
import type { WriteContext } from '../../writes/runWrite'
import type { LibraryClient } from '../libraryClient'
import { DAMAGED_FACT } from '../stored/migrateStoredFiles'
import { readableOp } from '../stored/storedOps'
import { migrateFacts } from './migrateFacts'
import { migrateRecords } from './migrateRecords'
import { migrateRows } from './migrateRows'
import {
  countLeftBehind,
  type MigrationReport,
  NOTHING_LEFT_BEHIND,
  readMigrationReport,
  writeMigrationReport,
} from './migrationReport'
import { readOlderDrafts, saveOlderDrafts } from './olderDrafts'
import {
  OLDER_LIBRARY_NAME,
  type OlderFile,
  type OlderLibrary,
  readOlderFile,
} from './olderLibrary'
import { readOlderOps } from './olderOps'
import { type Owner, type People, readOwner } from './olderOwner'
import { countOlderTyping, migrateTyping } from './olderTyping'
import {
  type CopiedFile,
  copyUpload,
  findOlderPaths,
  findOlderUploads,
  saveUpload,
} from './olderUploads'

const MIGRATED = `carried-from:${OLDER_LIBRARY_NAME}`
const SET_ASIDE = `carry-skip:${OLDER_LIBRARY_NAME}`

type Client = Pick<LibraryClient, 'db' | 'files' | 'write'>

/**
 * Migrates the older library into the open one, once. Files that can't be copied yet are tried
 * again at each start. If the older library belongs to another person who hasn't migrated it yet,
 * only returns the number of their unsent changes.
 */
export async function migrateOlderLibrary(
  client: Client,
  older: OlderLibrary,
  people: People,
): Promise<number> {
  const othersChanges = await readOlderFile(older, async (file) => {
    const marks = await readLibraryFacts(client.db, [MIGRATED, SET_ASIDE])
    const owner = await readOwner(file, people)
    if (marks.has(SET_ASIDE) || owner.who === 'migrated') return 0
    if (owner.who === 'unknown') return countUnsent(file, owner)
    const report = await readMigrationReport(client.db)
    const isFirst = !marks.has(MIGRATED)
    if (isFirst || report.filesLeftBehind.length > 0) {
      await migrate(client, { file, older, owner, report, isFirst })
    }
    return 0
  })
  return othersChanges ?? 0
}

/** From now on, ignores an older library that belongs to another person. */
export function setOlderLibraryAside({ tx, now }: WriteContext): Promise<void> {
  return writeLibraryFact(tx, SET_ASIDE, JSON.stringify({ at: now }))
}

/** Tells the person, only once, that the older library can't be read. */
export async function reportUnreadable(ctx: WriteContext): Promise<void> {
  if ((await readLibraryFact(ctx.tx, MIGRATED)) !== null) return
  // The person has been told at an earlier start.
  if ((await readMigrationReport(ctx.tx)).isUnreadable) return
  await writeMigrationReport(ctx, { ...NOTHING_LEFT_BEHIND, isUnreadable: true })
  await writeLibraryFact(ctx.tx, DAMAGED_FACT, OLDER_LIBRARY_NAME)
}

export async function countLeftInOlderLibrary(
  { db }: Pick<Client, 'db'>,
  older: OlderLibrary,
  people: People,
): Promise<number> {
  const left = await readIfOwn(older, people, async (file, owner) => {
    const isMigrated = (await readLibraryFact(db, MIGRATED)) !== null
    return isMigrated ? countLeftBehind(await readMigrationReport(db)) : countUnsent(file, owner)
  })
  return left ?? 0
}

export async function removeOlderLibrary(older: OlderLibrary, people: People): Promise<void> {
  const paths = await readIfOwn(older, people, findOlderPaths)
  if (paths) await older.remove(paths)
}

/** Null if there is no file, if it belongs to someone else, or if it can't be read. */
function readIfOwn<Result>(
  older: OlderLibrary,
  people: People,
  read: (file: OlderFile, owner: Owner) => Promise<Result>,
): Promise<Result | null> {
  return readOlderFile(older, async (file) => {
    const owner = await readOwner(file, people)
    return owner.who === 'signed_in' ? read(file, owner) : null
  }).catch(() => null)
}

async function countUnsent(file: OlderFile, owner: Owner): Promise<number> {
  const ops = await readOlderOps(file, owner)
  const uploads = await findOlderUploads(file, owner)
  const drafts = await readOlderDrafts(file)
  return (
    ops.filter(({ isByPerson }) => isByPerson).length +
    uploads.length +
    drafts.filter(({ title, body }) => `${title}${body}`.trim() !== '').length +
    (await countOlderTyping(file))
  )
}

type Migration = {
  file: OlderFile
  older: OlderLibrary
  owner: Owner
  /** What the previous start couldn't migrate. */
  report: MigrationReport
  isFirst: boolean
}

async function migrate(
  client: Client,
  { file, older, owner, report, isFirst }: Migration,
): Promise<void> {
  const uploads = await findOlderUploads(file, owner)
  const due = uploads.filter(({ id }) => isFirst || report.filesLeftBehind.includes(id))
  const files: CopiedFile[] = []
  for (const upload of due) {
    const copied = await copyUpload(upload, { file, older, files: client.files })
    if (copied) files.push(copied)
  }
  const ids = new Set(due.map(({ id }) => id))
  const filesLeftBehind = [...ids].filter((id) => files.every((file) => file.id !== id))

  // In one transaction, so that if the app is killed in the middle, the next start begins again.
  await client.write(async (ctx) => {
    const isDownloaded = client.db.powersync.currentStatus.hasSynced === true
    const rowsRefused = isFirst
      ? await migrateContents(ctx, { file, owner, isDownloaded })
      : report.rowsRefused
    for (const upload of files) await saveUpload(ctx, upload)
    await writeMigrationReport(ctx, { isUnreadable: false, filesLeftBehind, rowsRefused })
    await writeLibraryFact(ctx.tx, MIGRATED, ctx.now)
  })
}

async function migrateContents(
  ctx: WriteContext,
  { file, owner, isDownloaded }: { file: OlderFile; owner: Owner; isDownloaded: boolean },
): Promise<Record<string, number>> {
  const ops = await readOlderOps(file, owner)
  const touched = new Set(
    ops
      .flatMap(readableOp)
      .flatMap(rowsTouchedByOp)
      .map(({ table, id }) => `${table} ${id}`),
  )
  const rowsRefused = await migrateRows(ctx, file, {
    owner,
    // After the download, rows without unsent changes are already here or deleted on the server.
    isWanted: (table, id) => !isDownloaded || touched.has(`${table} ${id}`),
  })
  const waiting = ops.filter(({ refusal }) => refusal === null)
  await insertStoredOps(ctx.tx, waiting)
  for (const { refusal, ...op } of ops) {
    if (!refusal) continue
    // With its original time, so that old refusals aren't announced as new.
    await storeRefusal(ctx.tx, op, { reason: 'server_refused', ...refusal }, op.clientUpdatedAt)
  }
  await migrateRecords(ctx, file)
  await migrateFacts(ctx, file, owner)
  const drafts = await readOlderDrafts(file)
  const lost = await migrateTyping(ctx, file, drafts)
  await saveOlderDrafts(ctx, drafts)
  if (lost > 0) rowsRefused.items = (rowsRefused.items ?? 0) + lost
  return rowsRefused
}
