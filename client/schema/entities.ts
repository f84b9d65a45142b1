import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

/** The things: tasks, events, places, recipes and everything else that is saved. */
export const entities = defineTable(
  'entities',
  {
    id: c.text().primaryKey(),
    name: c.text().notNull(),
    kind: c.text().notNull(),
    normalized_name: c.text().notNull(),
    google_place_id: c.text(),
    lat: c.real(),
    lng: c.real(),
    formatted_address: c.text(),
    created_by: c.text().notNull().default('llm'),
    name_status: c.text().notNull().default('auto'),
    attributes: c.json().notNull().default('{}'),
    attribute_meta: c.json().notNull().default('{}'),
    state: c.text(),
    state_at: c.time(),
    state_change_id: c.text(),
    due_at: c.time(),
    due_all_day: c.boolean().notNull().default(false),
    due_basis: c.text(),
    scheduled_for: c.time(),
    due_on: c.text(),
    due_time: c.text(),
    due_zone: c.text(),
    starts_at: c.time(),
    ends_at: c.time(),
    all_day: c.boolean().notNull().default(false),
    timezone: c.text(),
    venue_entity_id: c.text(),
    origin: c.text(),
    sort_key: c.text(),
    list_sort_key: c.text(),
    suggest_after: c.time(),
    parent_entity_id: c.text(),
    converted_from_id: c.text(),
    recurrence: c.text(),
    recurring_parent_id: c.text(),
    remind: c.text(),
    repeat_rule: c.text(),
    repeat_until: c.time(),
    occurrence_of: c.text(),
    occurrence_start: c.text(),
    overridden: c.json().notNull().default('[]'),
    hidden_in_fendles: c.boolean().notNull().default(false),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'entities_normalized_idx', columns: ['normalized_name'] },
      { name: 'entities_kind_created_idx', columns: ['kind', 'created_at'] },
      { name: 'entities_kind_updated_idx', columns: ['kind', 'updated_at'] },
      {
        name: 'entities_parent_idx',
        columns: ['parent_entity_id'],
        where: '`parent_entity_id` IS NOT NULL AND `deleted_at` IS NULL',
      },
      {
        name: 'entities_converted_from_idx',
        columns: ['converted_from_id'],
        where: '`converted_from_id` IS NOT NULL AND `deleted_at` IS NULL',
      },
      {
        name: 'entities_open_task_idx',
        columns: ['kind', 'due_on'],
        where:
          "`kind` = 'task' AND `deleted_at` IS NULL AND (`state` IS NULL OR `state` <> 'done')",
      },
      {
        name: 'entities_done_task_idx',
        columns: ['kind', 'state_at'],
        where: "`kind` = 'task' AND `deleted_at` IS NULL AND `state` = 'done'",
      },
      {
        name: 'entities_event_idx',
        columns: ['kind', 'starts_at', 'ends_at'],
        where: "`kind` = 'event' AND `deleted_at` IS NULL AND `repeat_rule` IS NULL",
      },
      {
        name: 'entities_event_series_idx',
        columns: ['kind', 'starts_at', 'repeat_until'],
        where: "`kind` = 'event' AND `deleted_at` IS NULL AND `repeat_rule` IS NOT NULL",
      },
      {
        name: 'entities_occurrence_idx',
        columns: ['occurrence_of'],
        where: '`occurrence_of` IS NOT NULL AND `deleted_at` IS NULL',
      },
    ],
    sync: fromServer('entities'),
  },
)
