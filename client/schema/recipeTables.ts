import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

/** Typed records of a recipe: the `kind` inside the content names the type. */
export const recipe_records = defineTable(
  'recipe_records',
  {
    id: c.text().primaryKey(),
    user_id: c.text().notNull(),
    recipe_id: c.text().notNull(),
    content: c.json(),
    revision: c.integer(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'recipe_records_recipe_idx', columns: ['recipe_id'] }],
    sync: fromServer('recipe_records'),
  },
)

/** Recipes on the shopping list. */
export const shopping_recipes = defineTable(
  'shopping_recipes',
  {
    id: c.text().primaryKey(),
    user_id: c.text().notNull(),
    recipe_id: c.text().notNull(),
    title: c.text().notNull(),
    servings: c.real(),
    scale: c.real().notNull().default(1),
    base_servings: c.real(),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('shopping_recipes') },
)

/** The ingredients and typed words that feed the lines. */
export const shopping_sources = defineTable(
  'shopping_sources',
  {
    id: c.text().primaryKey(),
    user_id: c.text().notNull(),
    line_id: c.text().notNull(),
    shopping_recipe_id: c.text(),
    ingredient_key: c.text(),
    original_text: c.text().notNull(),
    amount: c.json(),
    to_line_unit: c.json(),
    kept_apart: c.boolean().notNull().default(false),
    sort_state: c.text().notNull().default('waiting'),
    sorted_at: c.time(),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  {
    indexes: [{ name: 'shopping_sources_line_idx', columns: ['line_id'] }],
    sync: fromServer('shopping_sources'),
  },
)

/** Things to buy. */
export const shopping_lines = defineTable(
  'shopping_lines',
  {
    id: c.text().primaryKey(),
    user_id: c.text().notNull(),
    name: c.text().notNull(),
    aisle_id: c.text(),
    unit: c.text(),
    amount_by_person: c.json(),
    ticked_at: c.time(),
    name_by: c.text().notNull().default('model'),
    aisle_by: c.text().notNull().default('model'),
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
    user_id: c.text().notNull(),
    name: c.text().notNull(),
    position: c.real().notNull(),
    named_by: c.text().notNull().default('model'),
    client_updated_at: c.time(),
    ...rowTimes,
  },
  { sync: fromServer('shopping_aisles') },
)
