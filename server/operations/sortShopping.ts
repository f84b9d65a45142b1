import { newId } from '@fendles/core/ids/recordId'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import { type Amount, amountSchema } from '@fendles/core/recipes/records/recordContents'
import {
  shopping_aisles,
  shopping_lines,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import type { RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import {
  type Aisle,
  hasRemark,
  nameToBuy,
  usualAisle,
  withoutMeasures,
} from '@fendles/core/shopping/aisles'
import { amountInUnit } from '@fendles/core/shopping/amountInUnit'
import { addToGroup } from '@fendles/core/values/addToGroup'
import { BoundedMemo } from '@fendles/core/values/boundedMemo'
import { groupBy } from '@fendles/core/values/groupBy'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { AccountRows } from '../storage/accountRows'
import { isStorageTrouble } from '../storage/isStorageTrouble'

type Line = StoredRow<typeof shopping_lines>
type Source = StoredRow<typeof shopping_sources>

/** How many lines are sorted before other requests get a turn. */
const MAX_LINES_PER_TURN = 100

/** Longer lines aren't read as an ingredient with an amount. */
const MAX_LINE_LENGTH = 200

// A cache, because a long list is sorted in batches, and each batch compares the names of all lines.
const names = new BoundedMemo<string>(1_000_000, (name) => name.length)

/**
 * Sorts new lines on a shopping list: merges lines for the same thing and assigns aisles. Names,
 * aisles and amounts that a person chose aren't changed, and neither are lines that they keep
 * separate. `name_by` and `aisle_by` are "model" for everything else, although no model is involved.
 * Must be called again until it returns false.
 */
export function sortShopping(rows: AccountRows, now: string): boolean {
  const waiting = rows.where(shopping_sources, Sql`deleted_at IS NULL AND sort_state = 'waiting'`)
  if (waiting.length === 0) return false
  const sort = createSorter(rows, now)
  for (const { id } of waiting.slice(0, MAX_LINES_PER_TURN)) {
    try {
      sort(id)
    } catch (error) {
      if (isStorageTrouble(error)) throw error
      // If one line fails, the others must still be sorted.
      console.error(error)
      rows.update(shopping_sources, id, { sort_state: 'failed', updated_at: now })
    }
  }
  return true
}

function createSorter(rows: AccountRows, now: string): (sourceId: string) => void {
  const live = rows.where(shopping_lines, Sql`deleted_at IS NULL`)
  const lines = new Map(live.map((line) => [line.id, line]))
  const sameName = groupBy(live, keyOf)
  const sources = new Map(
    rows.where(shopping_sources, Sql`deleted_at IS NULL`).map((source) => [source.id, source]),
  )
  const sourcesOf = groupBy([...sources.values()], ({ line_id }) => line_id)

  function changeLine(line: Line, changes: Partial<Line>): void {
    Object.assign(line, changes)
    rows.update(shopping_lines, line.id, { ...changes, updated_at: now })
  }

  function changeSource(source: Source, changes: RowChanges<typeof shopping_sources>): void {
    rows.update(shopping_sources, source.id, { ...changes, updated_at: now })
  }

  /**
   * Ticked lines have been bought, so new lines aren't added to them. Lines with a remark, such as "milk for Anna", stay
   * separate, so that the remark isn't lost.
   */
  function canBeMerged(line: Line): boolean {
    return (
      lines.has(line.id) &&
      line.ticked_at === null &&
      line.amount_by_person === null &&
      !hasRemark(withoutMeasures(line.name)) &&
      !sourcesOf.get(line.id)?.some(({ kept_apart }) => kept_apart === 1)
    )
  }

  /** If the line can be merged with another one, the older of them is kept and returned. */
  function merge(line: Line): Line {
    if (!canBeMerged(line)) return line
    for (const other of sameName.get(keyOf(line)) ?? []) {
      if (other === line || keyOf(other) !== keyOf(line) || !canBeMerged(other)) continue
      const [older, younger] = isOlder(other, line) ? [other, line] : [line, other]
      if (younger.name_by === 'person' || younger.aisle_by === 'person') continue
      for (const source of sourcesOf.get(younger.id) ?? []) {
        const amount = amountOf(source.amount)
        changeSource(source, {
          line_id: older.id,
          to_line_unit: amount && amountInUnit(amount, older.unit),
        })
        source.line_id = older.id
        addToGroup(sourcesOf, older.id, source)
      }
      if (older.name_by === 'model') changeLine(older, { name: withoutMeasures(older.name) })
      changeLine(younger, { deleted_at: now })
      lines.delete(younger.id)
      return older
    }
    return line
  }

  function findOrAddAisle({ name, position }: Aisle): string {
    const [existing] = rows.where(
      shopping_aisles,
      Sql`deleted_at IS NULL AND lower(name) = lower(?)`,
      name,
    )
    if (existing) return existing.id
    const id = newId()
    const times = { created_at: now, updated_at: now }
    rows.insert(shopping_aisles, { id, user_id: rows.account, name, position, ...times })
    return id
  }

  return (sourceId) => {
    const source = sources.get(sourceId)
    const originalLine = source && lines.get(source.line_id)
    if (!originalLine) throw new Error(`The shopping source ${sourceId} has no line.`)
    const { name, amount } = readSource(source)
    if (name !== null && originalLine.name_by === 'model') {
      changeLine(originalLine, { name, unit: amount?.unit ?? null })
      addToGroup(sameName, keyOf(originalLine), originalLine)
    }
    source.amount = amount && JSON.stringify(amount)
    const line = merge(originalLine)
    const aisle = line.aisle_by === 'model' ? usualAisle(line) : null
    if (aisle) changeLine(line, { aisle_id: findOrAddAisle(aisle) })
    changeSource(source, {
      amount,
      to_line_unit: amount && amountInUnit(amount, line.unit),
      // Lines without a known aisle count as sorted too, because another try would have the same result.
      sort_state: 'sorted',
      sorted_at: now,
    })
  }
}

/** "100 watt bulb", "3 ply toilet paper", "4 cheese pizza": the number isn't an amount. */
const NUMBER_IN_NAME =
  /^\s*\d+[\s-]?(?:watts?|volts?|ply|hour|minute|day|grain|seed|cheese|bean|spice)\s+\p{L}/iu

/** Splits typed text such as "6 eggs". `name` is null if the line keeps its name. */
function readSource(source: Source): { name: string | null; amount: Amount | null } {
  const { original_text: text, shopping_recipe_id } = source
  const amount = amountOf(source.amount)
  const isAsWritten = shopping_recipe_id !== null || text.length > MAX_LINE_LENGTH
  if (amount || isAsWritten || NUMBER_IN_NAME.test(text)) return { name: null, amount }
  const read = readIngredient({ text, group: null }, 'metric')
  // A second number may mean that the text is about two things, as in "2 onions, 3 carrots".
  const isOneThing = !/\d/.test(read.preparation ?? '') && !read.optional
  if (read.amount.text === '' || !isOneThing) return { name: null, amount: null }
  const name = [read.text, read.preparation].filter((words) => words !== null).join(', ')
  return { name, amount: read.amount }
}

export function amountOf(stored: string | null): Amount | null {
  return amountSchema.safeParse(parsedJson(stored)).data ?? null
}

/** The same for lines that can be merged: the same food in the same aisle. Tinned tomatoes aren't near the fresh ones. */
function keyOf({ name, unit }: Line): string {
  const findKey = () => `${nameToBuy(name)}, ${usualAisle({ name, unit })?.name}`
  return names.remember(`${unit}\n${name}`, findKey)
}

function isOlder(one: Line, other: Line): boolean {
  return one.created_at === other.created_at ? one.id < other.id : one.created_at < other.created_at
}
