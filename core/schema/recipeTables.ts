import { z } from 'zod'
import { type AccountId, type ThingId, thingIdSchema } from '../ids/recordId'
import { amountSchema } from '../recipes/records/recordContents'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

/** What is stored about a recipe, such as its versions and corrections. The `kind` inside `content` says which. */
export const recipe_records = defineTable(
  'recipe_records',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    recipe_id: c.id<ThingId>().notNull().writableAs(thingIdSchema),
    // Each kind of record has its own schema in `core/recipes/records/`.
    content: c.json().writableAs(z.looseObject({ kind: z.string().min(1) })),
    revision: c.integer(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'recipe_records_recipe_idx', columns: ['recipe_id'] }],
    sync: fromServer('recipe_records'),
  },
)

/** Who chose a name or an aisle. The server never changes what a person chose. */
const chosenBySchema = z.enum(['model', 'person'])

export const shopping_recipes = defineTable(
  'shopping_recipes',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    recipe_id: c.id<ThingId>().notNull().writableAs(thingIdSchema),
    title: c.text().notNull().writable(),
    servings: c.real().writable(),
    scale: c.real().notNull().default(1).writable(),
    base_servings: c.real().writable(),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('shopping_recipes') },
)

/** The ingredients and typed texts that shopping lines are made of. */
export const shopping_sources = defineTable(
  'shopping_sources',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    line_id: c.text().notNull().writable(),
    shopping_recipe_id: c.text().writable(),
    ingredient_key: c.text().writable(),
    original_text: c.text().notNull().writable(),
    amount: c.json().writableAs(amountSchema.nullable()),
    /** The amount in the unit of its line. Only earlier versions of the app read it. */
    to_line_unit: c.json().writableAs(amountSchema.nullable()),
    /** The person took it out of a line with others, so the server never combines it again. */
    kept_apart: c.boolean().notNull().default(false).writable(),
    sort_state: c
      .text()
      .notNull()
      .default('waiting')
      .writableAs(z.enum(['waiting', 'sorted', 'failed'])),
    sorted_at: c.time().writable(),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'shopping_sources_line_idx', columns: ['line_id'] }],
    sync: fromServer('shopping_sources'),
  },
)

export const shopping_lines = defineTable(
  'shopping_lines',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    name: c.text().notNull().writable(),
    aisle_id: c.text().writable(),
    unit: c.text().writable(),
    amount_by_person: c.json().writableAs(amountSchema.nullable()),
    ticked_at: c.time().writable(),
    name_by: c.text().notNull().default('model').writableAs(chosenBySchema),
    aisle_by: c.text().notNull().default('model').writableAs(chosenBySchema),
    revision: c.integer().notNull().default(0),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('shopping_lines') },
)

export const shopping_aisles = defineTable(
  'shopping_aisles',
  {
    id: c.text().primaryKey(),
    user_id: c.id<AccountId>().notNull(),
    name: c.text().notNull().writable(),
    position: c.real().notNull().writable(),
    named_by: c.text().notNull().default('model').writableAs(chosenBySchema),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('shopping_aisles') },
)
