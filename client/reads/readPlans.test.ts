import { idFrom } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { tablesRead } from '../database/tablesRead'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import {
  eventSeriesInWindowRead,
  eventWithSeriesRead,
  occurrenceRowsRead,
} from './events/eventReads'
import { eventsInRangeRead } from './events/eventsInRange'
import { noteFendleIdsRead, notesOnFendlePageRead } from './fendles/filings'
import { pinnedNotesRead } from './fendles/pins'
import type { Read } from './makeRead'
import { importedNotesRead } from './notes/importedNotes'
import { firstNoteRowsRead } from './notes/noteLists'
import { noteSourceRead } from './notes/noteSource'
import { pendingNotesRead } from './notes/pendingNotes'
import { recentNotesRead } from './notes/recentNotes'
import { subNotesRead } from './notes/subNotes'
import { remindedTasksRead } from './tasks/remindedTasks'
import {
  doneTasksRead,
  doneTodayRead,
  dueTasksRead,
  noteTasksRead,
  openChecklistsRead,
  openTasksRead,
  openTasksWithThingRead,
  subtasksRead,
} from './tasks/taskReads'
import { linksWithoutThingRead, listedThingsRead } from './things/thingLists'
import { recentThingsRead } from './things/thingsOfKind'

const MAY = { from: '2026-05-01', to: '2026-05-31' }
const MONTH = { from: '2026-05-01T00:00:00Z', to: '2026-06-01T00:00:00Z' }
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

// Without its index, a query returns the same rows but goes through the whole library.
test.each<[string, Read<object>, string]>([
  ['newest notes', firstNoteRowsRead({ kind: 'all' }, 9), 'SCAN i USING INDEX items_created_idx'],
  ['notes on Home', recentNotesRead(9), 'SCAN i USING INDEX items_created_idx'],
  ['imported notes waiting to be filed', importedNotesRead('b'), 'items_classification_status_idx'],
  ['notes that are being sent or filed', pendingNotesRead(), 'items_created_idx (created_at>?)'],
  ['pinned notes', pinnedNotesRead(), 'items_pinned_idx'],
  ['subnotes of a note', subNotesRead(idFrom('a')), 'items_parent_idx (parent_item_id=?)'],
  [
    'tasks of a note',
    noteTasksRead(idFrom('a')),
    'note_link USING INDEX item_entities_item_idx (item_id=?)',
  ],
  [
    'tasks on the notes of a thing',
    openTasksWithThingRead(idFrom('a')),
    'thing_link USING COVERING INDEX item_entities_entity_idx (entity_id=?)',
  ],
  ['the source of a note', noteSourceRead(idFrom('a')), 'note_sources_item_idx (item_id=?)'],
  ['fendles of notes', noteFendleIdsRead([idFrom('a')]), 'item_categories_item_idx (item_id=?)'],
  [
    'notes on fendles',
    notesOnFendlePageRead([idFrom('a')]),
    'item_categories_category_idx (category_id=?)',
  ],
  ['newest things', listedThingsRead('book', 9), 'entities_kind_created_idx (kind=?)'],
  ['links', linksWithoutThingRead(), 'items_source_url_idx'],
  ['recent things', recentThingsRead('book', 9), 'entities_kind_updated_idx (kind=?)'],
  ['open tasks', openTasksRead(), 'entities_open_task_idx (kind=?)'],
  ['reminded tasks', remindedTasksRead(), 'open_task_idx (kind=? AND due_on>?)'],
  ['due tasks', dueTasksRead(0, 'UTC'), 'entities_open_task_idx (kind=? AND due_on<?)'],
  ['subtasks', subtasksRead([idFrom('a')]), 'entities_parent_idx (parent_entity_id=?)'],
  ['open checklists', openChecklistsRead(), 'entities_parent_idx (parent_entity_id>?)'],
  ['newest done tasks', doneTasksRead(9), 'entities_done_task_idx (kind=? AND state_at>?)'],
  [
    'tasks done today',
    doneTodayRead(0, 'UTC'),
    '_done_task_idx (kind=? AND state_at>? AND state_at<?)',
  ],
  ['events', eventsInRangeRead(MAY), 'entities_event_idx (kind=? AND starts_at<?)'],
  ['series', eventSeriesInWindowRead(MONTH), '_event_series_idx (kind=? AND starts_at<?)'],
  ['occurrences of series', occurrenceRowsRead(['a']), 'entities_occurrence_idx (occurrence_of=?)'],
  [
    'occurrences of series in a range',
    eventsInRangeRead(MAY),
    'stored USING INDEX entities_occurrence_idx',
  ],
  [
    'occurrences of one series',
    eventWithSeriesRead(idFrom('a')),
    'stored USING INDEX entities_occurrence_idx',
  ],
])('uses an index to read %s', async (_rows, { sql, params }, step) => {
  const plan = await db.getAll<{ detail: string }>(Sql`EXPLAIN QUERY PLAN ${sql}`, params)
  expect(plan.map(({ detail }) => detail).join('\n')).toContain(step)
  expect(tablesRead(sql)).not.toEqual([])
})
