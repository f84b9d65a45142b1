import { z } from 'zod'
import { type ThingId, thingIdSchema } from '../ids/recordId'
import { thingKindSchema } from '../things/thingKinds'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'
import { Sql } from './sql'

const record = z.record(z.string(), z.unknown())
const dayOrMoment = z.string().nullable()

/** Everything saved that isn't a note: tasks, events, places, recipes and more. */
export const things = defineTable(
  'entities',
  {
    id: c.id<ThingId>().primaryKey(),
    name: c.text().notNull().writable(),
    kind: c.text().notNull().writableAs(thingKindSchema),
    normalized_name: c.text().notNull(),
    google_place_id: c.text().writable(),
    lat: c.real().writable(),
    lng: c.real().writable(),
    formatted_address: c.text().writable(),
    created_by: c.text().notNull().default('llm'),
    name_status: c.text().notNull().default('auto'),
    attributes: c.json().notNull().default('{}').writableAs(record),
    attribute_meta: c.json().notNull().default('{}').writableAs(record),
    state: c.text().writable(),
    state_at: c.time().writableAs(dayOrMoment),
    /** The operation that last changed `state`. */
    state_change_id: c.text(),
    /** Only older apps read this and the next three columns. Newer ones read `due_on`, `due_time` and `due_zone`. */
    due_at: c.time().writable(),
    due_all_day: c.boolean().notNull().default(false).writable(),
    due_basis: c.text(),
    scheduled_for: c.time().writable(),
    due_on: c.text().writable(),
    due_time: c.text().writable(),
    due_zone: c.text().writable(),
    starts_at: c.time().writable(),
    ends_at: c.time().writable(),
    all_day: c.boolean().notNull().default(false).writable(),
    timezone: c.text().writable(),
    venue_entity_id: c.id<ThingId>().writableAs(thingIdSchema.nullable()),
    origin: c.text().writableAs(z.enum(['person', 'found', 'imported']).nullable()),
    /** The order of the lines in a checklist. */
    sort_key: c.text().writable(),
    /** The person's own order in lists of tasks. */
    list_sort_key: c.text().writable(),
    /** When to suggest a task again, if the person chose "Not now". */
    suggest_after: c.time().writableAs(dayOrMoment),
    parent_entity_id: c.id<ThingId>().writableAs(thingIdSchema.nullable()),
    converted_from_id: c.id<ThingId>().writableAs(thingIdSchema.nullable()),
    recurrence: c.text().writable(),
    recurring_parent_id: c.id<ThingId>(),
    remind: c.text().writable(),
    repeat_rule: c.text().writable(),
    repeat_until: c.time(),
    occurrence_of: c.id<ThingId>().writableAs(thingIdSchema.nullable()),
    occurrence_start: c.text().writable(),
    overridden: c.json().notNull().default('[]').writableAs(z.array(z.string())),
    hidden_in_fendles: c.boolean().notNull().default(false).writable(),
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
        where: Sql`\`parent_entity_id\` IS NOT NULL AND \`deleted_at\` IS NULL`,
      },
      {
        name: 'entities_converted_from_idx',
        columns: ['converted_from_id'],
        where: Sql`\`converted_from_id\` IS NOT NULL AND \`deleted_at\` IS NULL`,
      },
      {
        name: 'entities_open_task_idx',
        columns: ['kind', 'due_on'],
        where: Sql`\`kind\` = 'task' AND \`deleted_at\` IS NULL AND (\`state\` IS NULL OR \`state\` <> 'done')`,
      },
      {
        name: 'entities_done_task_idx',
        columns: ['kind', 'state_at'],
        where: Sql`\`kind\` = 'task' AND \`deleted_at\` IS NULL AND \`state\` = 'done'`,
      },
      {
        name: 'entities_event_idx',
        columns: ['kind', 'starts_at', 'ends_at'],
        where: Sql`\`kind\` = 'event' AND \`deleted_at\` IS NULL AND \`repeat_rule\` IS NULL`,
      },
      {
        name: 'entities_event_series_idx',
        columns: ['kind', 'starts_at', 'repeat_until'],
        where: Sql`\`kind\` = 'event' AND \`deleted_at\` IS NULL AND \`repeat_rule\` IS NOT NULL`,
      },
      {
        name: 'entities_occurrence_idx',
        columns: ['occurrence_of'],
        where: Sql`\`occurrence_of\` IS NOT NULL AND \`deleted_at\` IS NULL`,
      },
    ],
    sync: fromServer('entities'),
  },
)
