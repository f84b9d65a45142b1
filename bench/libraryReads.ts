import { quoteText, Sql } from '@fendles/core/schema/sql'
import { eventsInRange } from '../app/parts/events/calendarEvents'
import type { LibraryDatabase } from '../client/database/port'
import { openLibraryFile } from '../client/database/testLibrary'
import { eventFromRead } from '../client/reads/events/eventReads'
import { eventsInRangeRead } from '../client/reads/events/eventsInRange'
import { childFendleCountsRead } from '../client/reads/fendles/fendleCounts'
import { type FendleTreeRow, fendleTreeRead } from '../client/reads/fendles/fendleTree'
import { readOnce } from '../client/reads/makeRead'
import { firstNoteRowsRead } from '../client/reads/notes/noteLists'
import { unpackRows } from '../client/reads/packedRead'
import { doneTasksRead, openTasksRead } from '../client/reads/tasks/taskReads'
import { shiftDay, startOfDay } from '../core/dates/dayKeys'
import { loadRepeatEngine } from '../core/events/repeats/loadRepeatEngine'
import type { OccurrenceCache } from '../core/events/repeats/occurrenceCache'
import { buildFendleTree, type FendleTree } from '../core/fendles/fendleTree'
import { generatedLibrary, LIBRARY_FILE, type LibrarySize } from './generateLibrary'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'

const ROUNDS = 15
const ZONE = 'Europe/Berlin'
const JUNE = { from: '2026-06-01', to: '2026-06-30' }
const WINDOW = {
  from: new Date(startOfDay(JUNE.from, ZONE)).toISOString(),
  to: new Date(startOfDay(shiftDay(JUNE.to, 1), ZONE)).toISOString(),
}

const full = await openLibrary('full')
const tenth = await openLibrary('tenth')
const repeatEngine = await loadRepeatEngine()

type Rows = { id: string }[]

type Library = {
  db: LibraryDatabase
  cache: OccurrenceCache
  fendles: FendleTree<FendleTreeRow>
}

/** The app's reads, each with the simplest SQL that returns the same rows from the generated libraries. */
const READS: Record<string, { ours: (library: Library) => Promise<Rows>; plain: Sql }> = {
  'newest notes': {
    ours: ({ db }) => readOnce(db, firstNoteRowsRead({ kind: 'all' }, 100)),
    plain: Sql`SELECT *, (SELECT category_id FROM item_categories
        WHERE item_id = items.id AND deleted_at IS NULL ORDER BY created_at LIMIT 1) AS fendle
      FROM items WHERE deleted_at IS NULL AND status <> 'archived' AND parent_item_id IS NULL
      ORDER BY created_at DESC, id LIMIT 100`,
  },
  'open tasks': {
    ours: ({ db }) => readOnce(db, openTasksRead()),
    plain: Sql`SELECT t.*, l.*, n.title, n.content, n.source_url, n.enrichment, p.name AS parent, t.id
      FROM entities t JOIN item_entities l ON l.entity_id = coalesce(t.parent_entity_id, t.id)
      JOIN items n ON n.id = l.item_id LEFT JOIN entities p ON p.id = t.parent_entity_id
      WHERE t.kind = 'task' AND t.state = 'open' AND t.deleted_at IS NULL
        AND n.status = 'open' AND n.deleted_at IS NULL
        AND (t.parent_entity_id IS NULL OR t.due_on IS NOT NULL)
      ORDER BY t.due_on IS NULL, t.due_on, t.due_time, t.created_at, t.id`,
  },
  'newest done tasks': {
    ours: ({ db }) => readOnce(db, doneTasksRead(100)),
    plain: Sql`SELECT t.*, l.*, n.title, n.content, n.source_url, n.enrichment, p.name AS parent, t.id
      FROM entities t JOIN item_entities l ON l.entity_id = coalesce(t.parent_entity_id, t.id)
      JOIN items n ON n.id = l.item_id LEFT JOIN entities p ON p.id = t.parent_entity_id
      WHERE t.kind = 'task' AND t.state = 'done' AND t.deleted_at IS NULL AND n.deleted_at IS NULL
        AND (t.parent_entity_id IS NULL OR t.due_on IS NOT NULL)
      ORDER BY t.state_at DESC, t.id LIMIT 100`,
  },
  'top fendles with counts': {
    ours: ({ db }) => readOnce(db, childFendleCountsRead(null)),
    plain: Sql`WITH RECURSIVE tree(root, id) AS (
        SELECT id, id FROM categories WHERE parent_id IS NULL AND deleted_at IS NULL
        UNION ALL SELECT root, c.id FROM categories c JOIN tree ON c.parent_id = tree.id
        WHERE c.deleted_at IS NULL)
      SELECT c.id, c.name, count(DISTINCT n.id) AS notes FROM categories c
      JOIN tree ON tree.root = c.id
      LEFT JOIN item_categories f ON f.category_id = tree.id AND f.deleted_at IS NULL
      LEFT JOIN items n ON n.id = f.item_id AND n.deleted_at IS NULL AND n.status <> 'archived'
        AND n.parent_item_id IS NULL AND NOT EXISTS (
          SELECT 1 FROM item_entities l JOIN entities t ON t.id = l.entity_id
          WHERE l.item_id = n.id AND t.kind = 'task' AND l.anchor_text = trim(n.content))
      GROUP BY c.id ORDER BY c.sort_order`,
  },
  'events of a month': {
    ours: monthOfEvents,
    // In the generated libraries, every event takes an hour, and every series repeats after one or more weeks.
    plain: Sql`WITH RECURSIVE occurrences(id, name, at, step) AS (
        SELECT id, name, starts_at, 7 * substr(repeat_rule, 22) FROM entities
        WHERE kind = 'event' AND deleted_at IS NULL AND starts_at < ${quoteText(WINDOW.to)}
        UNION ALL SELECT id, name, datetime(at, step || ' days'), step FROM occurrences
        WHERE step IS NOT NULL AND datetime(at) < datetime(${quoteText(WINDOW.to)}))
      SELECT * FROM occurrences WHERE datetime(at, '1 hour') >= datetime(${quoteText(WINDOW.from)})
        AND datetime(at) < datetime(${quoteText(WINDOW.to)}) ORDER BY datetime(at)`,
  },
}

for (const [what, { ours, plain }] of Object.entries(READS)) {
  const { length } = await ours(full)
  const plainRows = await full.db.getAll(plain)
  // SQLite doesn't know time zones, so it may include or miss an event at the start or end of the month.
  if (Math.abs(length - plainRows.length) > 1)
    throw new Error(`Both queries should return the same ${what}.`)
  const fewer = await ours(tenth)

  const [time = 0, plainTime = 0, tenthTime = 0] = await mediansInTurn(ROUNDS, [
    () => ours(full),
    () => full.db.getAll(plain),
    () => ours(tenth),
  ])
  reportRatio(`${what}, against plain SQL (goal: at most 1.5)`, [time, plainTime])
  const growth = `${length} rows against ${fewer.length} in a tenth of the library`
  reportRatio(`${what}, ${growth}`, [time, tenthTime])
}
for (const { db } of [full, tenth]) await db.close()

async function openLibrary(size: LibrarySize): Promise<Library> {
  const db = openLibraryFile(await generatedLibrary(size), LIBRARY_FILE)
  const fendles = buildFendleTree(await readOnce(db, fendleTreeRead()))
  return { db, fendles, cache: (await loadRepeatEngine()).createOccurrenceCache() }
}

async function monthOfEvents({ db, cache, fendles }: Library): Promise<Rows> {
  const rows = unpackRows(await readOnce(db, eventsInRangeRead(JUNE))).map(eventFromRead)
  const engine = { ...repeatEngine, cache }
  const connections = new Map()
  const { byDay } = eventsInRange(rows, { range: JUNE, zone: ZONE, engine, fendles, connections })
  return [...new Set([...byDay.values()].flat())]
}
