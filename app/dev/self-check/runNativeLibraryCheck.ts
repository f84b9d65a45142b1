import {
  SEARCH_INDEX_FILL_STATEMENTS,
  SEARCH_INDEX_TABLE_STATEMENTS,
} from '@fendles/client/schema/searchIndexStatements'
import { Sql } from '@fendles/core/schema/sql'
import type { CheckConnection, CheckPort } from './checkPort'
import { errorText } from './errorText'

const CHECK_STEPS = [
  { id: 'open', title: 'Open a test database' },
  { id: 'addon', title: 'Load the sync add-on' },
  { id: 'search', title: 'Search the words of notes' },
  { id: 'library', title: 'Open through the sync library' },
] as const

type StepId = (typeof CHECK_STEPS)[number]['id']

type StepResult = {
  id: StepId
  title: string
  status: 'passed' | 'failed' | 'skipped'
  detail: string
  error?: string
}

export type CheckResult = {
  platform: CheckPort['platform']
  steps: StepResult[]
  cleanupError: string | null
}

/** Thrown if a step ran without an error, but gave a wrong result. */
class StepFailure extends Error {
  override name = 'StepFailure'
  readonly error: string

  constructor(detail: string, error: string) {
    super(detail)
    this.error = error
  }
}

export const ADDON_VERSION_SQL = Sql`powersync_rs_version`

/** Checks that this build can store a library on this device. It uses its own files and deletes them at the end. */
export async function runNativeLibraryCheck(port: CheckPort): Promise<CheckResult> {
  const steps: StepResult[] = []
  let connection: CheckConnection | undefined
  const opened = () => connection ?? unopened()
  const run: Record<StepId, () => Promise<string>> = {
    async open() {
      connection = await port.openConnection()
      return openStep(connection)
    },
    addon: () => addonStep(opened()),
    search: () => searchStep(opened()),
    async library() {
      const version = await port.openThroughSyncLibrary()
      return `Opened a database through the sync library. Add-on version ${version}.`
    },
  }
  for (const step of CHECK_STEPS) {
    const hasFailed = steps.some(({ status }) => status === 'failed')
    steps.push({ ...step, ...(hasFailed ? SKIPPED : await resultOf(step, run[step.id])) })
  }
  const errors = [
    await errorOf(async () => connection?.dispose()),
    await errorOf(() => port.removeScratchFiles()),
  ].filter((error) => error !== null)
  return { platform: port.platform, steps, cleanupError: errors.join('; ') || null }
}

const SKIPPED = {
  status: 'skipped',
  detail: 'Not run, because an earlier step failed.',
} as const

function unopened(): never {
  throw new Error('The test database is not open.')
}

type Outcome = Pick<StepResult, 'status' | 'detail' | 'error'>

async function resultOf(
  { id, title }: Pick<StepResult, 'id' | 'title'>,
  run: () => Promise<string>,
): Promise<Outcome> {
  try {
    return { status: 'passed', detail: await run() }
  } catch (thrown) {
    if (thrown instanceof StepFailure) {
      return { status: 'failed', detail: thrown.message, error: thrown.error }
    }
    const error = errorText(thrown)
    const reason = plainReason(id, error)
    const detail = reason ? `${reason} (${error})` : `${title} failed: ${error}`
    return { status: 'failed', detail, error }
  }
}

function plainReason(step: StepId, error: string): string | null {
  if (step === 'open' && error.includes('Base module not found')) {
    return 'The new database library is not in this build of the app. The build was made before it was added.'
  }
  if (step === 'search' && error.includes('no such module: fts5')) {
    return 'This build has no full-text search. The setting that turns it on was not read when the app was built.'
  }
  return null
}

async function errorOf(work: () => Promise<void>): Promise<string | null> {
  try {
    await work()
    return null
  } catch (thrown) {
    return errorText(thrown)
  }
}

async function openStep(connection: CheckConnection): Promise<string> {
  const version = await versionFrom(connection, Sql`sqlite_version`)
  if (version !== null) return `Opened a test database. SQLite ${version}.`
  throw new StepFailure(
    'The test database opened but did not say which SQLite it is.',
    'sqlite_version() returned no text',
  )
}

async function addonStep(connection: CheckConnection): Promise<string> {
  connection.loadAddon()
  const version = await versionFrom(connection, ADDON_VERSION_SQL)
  if (version !== null) return `Loaded the sync add-on. Version ${version}.`
  throw new StepFailure(
    'The add-on loaded but did not say its version.',
    `${ADDON_VERSION_SQL}() returned no text`,
  )
}

async function versionFrom(connection: CheckConnection, name: Sql): Promise<string | null> {
  const [row] = await connection.execute(Sql`SELECT ${name}() AS version`)
  return typeof row?.version === 'string' && row.version !== '' ? row.version : null
}

/** Tables with the columns that the library's search index reads. */
const INDEXED_TABLES = [
  Sql`CREATE TABLE "items" ("id" TEXT PRIMARY KEY, "content" TEXT, "place_label" TEXT, "title" TEXT, "deleted_at" TEXT)`,
  Sql`CREATE TABLE "entities" ("id" TEXT PRIMARY KEY, "name" TEXT, "deleted_at" TEXT)`,
]

const NOTES = {
  'emoji-note': 'Dinner 🍜🍜 with Odile at the 🍣 place',
  'hindi-note': 'मुझे कल दिल्ली जाना है',
}

const PROBES = [
  { label: 'a word beside emoji', query: 'Odile', expected: 'emoji-note' },
  { label: 'a word in Hindi', query: '"दिल्ली"', expected: 'hindi-note' },
]

async function searchStep(connection: CheckConnection): Promise<string> {
  for (const sql of [...INDEXED_TABLES, ...SEARCH_INDEX_TABLE_STATEMENTS]) {
    await connection.execute(sql)
  }
  for (const note of Object.entries(NOTES)) {
    await connection.execute(Sql`INSERT INTO items (id, content) VALUES (?, ?)`, note)
  }
  for (const sql of SEARCH_INDEX_FILL_STATEMENTS) await connection.execute(sql)
  for (const probe of PROBES) await checkSearchResult(connection, probe)
  const [row] = await connection.execute(Sql`SELECT count(*) AS words FROM items_fts_vocab`)
  const words = row?.words
  if (typeof words === 'number' && words > 0) {
    return 'Search found a word beside emoji and a word in Hindi.'
  }
  throw new StepFailure(
    'The search index kept no list of its words.',
    `items_fts_vocab holds ${words ?? 'no count'} rows`,
  )
}

async function checkSearchResult(
  connection: CheckConnection,
  { label, query, expected }: (typeof PROBES)[number],
): Promise<void> {
  const rows = await connection.execute(
    Sql`SELECT items.id AS id FROM items_fts JOIN items ON items.rowid = items_fts.rowid
    WHERE items_fts MATCH ? ORDER BY rank`,
    [query],
  )
  const ids = rows.map(({ id }) => String(id))
  if (ids.length === 1 && ids[0] === expected) return
  const notes = `${ids.length} note${ids.length === 1 ? '' : 's'}, not the right one`
  throw new StepFailure(
    `Searching for ${label} found ${ids.length === 0 ? 'nothing' : notes}.`,
    `MATCH ${query} returned [${ids.join(', ')}], expected [${expected}]`,
  )
}
