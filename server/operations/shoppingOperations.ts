import { sixDigitTime } from '@fendles/core/dates/rowTime'
import { newId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import {
  shopping_lines,
  shopping_recipes,
  shopping_sources,
} from '@fendles/core/schema/recipeTables'
import type { RowChanges, StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { SHOPPING_TABLES } from '@fendles/core/shopping/shoppingTables'
import { needsMore } from '@fendles/core/shopping/updateGrownLines'
import { lastOfEach } from '@fendles/core/values/lastOfEach'
import type {
  SeenRow,
  ShoppingChange,
  ShoppingWrite,
} from '@fendles/core/wire/payloads/shoppingChange'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { type ChangeContext, type OperationContext, Refusal } from './outcome'
import { amountOf } from './sortShopping'

/** An ingredient or typed text that a shopping line is made of. */
type Source = StoredRow<typeof shopping_sources>

type Upsert = Extract<ShoppingWrite, { op: 'upsert' }>
type LineFields = Extract<Upsert, { table: 'shopping_lines' }>['fields']

/**
 * If two devices change the same field of the shopping list, the last one wins; otherwise both changes are kept.
 * Nothing that is still needed gets lost: a device can't tick or remove what it hadn't `seen`, and removed lines and
 * recipes come back if another device's change still needs them.
 */
export function applyShoppingChange(
  context: OperationContext,
  { writes, seen }: ShoppingChange,
): void {
  const change = seen && compareWithSeen(context, seen)
  for (const write of mergeUpserts(writes)) change?.prepare(write)
  const isSkipped = change?.findDeletionsToSkip(writes)
  for (const write of writes) if (!isSkipped?.(write)) applyShoppingWrite(context, write)
  change?.settle(writes)
}

/** Merges the upserts of each row, because preparing one reads a large part of the list. */
function mergeUpserts(writes: readonly ShoppingWrite[]): Iterable<Upsert> {
  const merged = new Map<string, Upsert>()
  for (const write of writes) {
    if (write.op === 'delete') continue
    const row = `${write.table} ${write.id}`
    const fields = { ...merged.get(row)?.fields, ...write.fields }
    merged.set(row, { ...write, fields } as Upsert)
  }
  return merged.values()
}

export function applyShoppingWrite(
  { rows, now, madeAt }: ChangeContext,
  write: ShoppingWrite,
): void {
  const table = SHOPPING_TABLES[write.table]
  const { id } = write
  const changed = { client_updated_at: madeAt, updated_at: now }
  if (write.op === 'delete') {
    rows.update(table, id, { deleted_at: madeAt, ...changed })
    return
  }
  const fields = { ...columnsOf(table, write.fields), id, ...changed }
  if (rows.update(table, id, fields)) return
  const row = { ...fields, user_id: rows.account, created_at: madeAt }
  const isComplete = Object.entries(table.columns).every(
    ([column, { spec }]) => !spec.notNull || spec.default !== undefined || column in row,
  )
  if (!isComplete) throw new Refusal(NOT_VALID_CODE, 'This is no longer on your shopping list.')
  rows.insert(table, row)
}

function compareWithSeen({ rows, now }: OperationContext, sent: readonly SeenRow[]) {
  const seen = lastOfEach(sent, ({ id }) => id)
  const seenAt = new Map(
    seen.map(({ id, changedAt }) => [id, changedAt === null ? null : sixDigitTime(changedAt)]),
  )
  const seenAmounts = new Map(seen.map(({ id, amount }) => [id, amount]))
  const seenSources = seen.flatMap(({ id, lineId }) => {
    const source = lineId === undefined ? undefined : rows.find(shopping_sources, id)
    return source ? [{ source, lineId }] : []
  })
  const liveSources = (column: Sql, id: string) =>
    rows.where(shopping_sources, Sql`${column} = ? AND deleted_at IS NULL`, id)
  const isChanged = (row: { id: string; client_updated_at: string | null }) =>
    seenAt.get(row.id) !== row.client_updated_at
  const isTicked = (lineId: string) => rows.find(shopping_lines, lineId)?.ticked_at != null

  /** Lines and recipes that have gained or lost sources. */
  const affected = { lines: new Set<string>(), recipes: new Set<string>() }
  function recordAffected({ line_id, shopping_recipe_id }: Source): void {
    affected.lines.add(line_id)
    if (shopping_recipe_id !== null) affected.recipes.add(shopping_recipe_id)
  }

  function changeSource(source: Source, changes: RowChanges<typeof shopping_sources>): void {
    recordAffected(source)
    rows.update(shopping_sources, source.id, { ...changes, updated_at: now })
    recordAffected({ ...source, line_id: changes.line_id ?? source.line_id })
  }

  /** Restores a line whose sources were merged into another line or removed. */
  function restoreLine(lineId: string, fields: LineFields): void {
    for (const { source, lineId: seenOn } of seenSources) {
      const mayReturn = source.deleted_at === null || wantsLine(fields)
      if (seenOn !== lineId || !mayReturn) continue
      changeSource(source, { line_id: lineId, deleted_at: null, sort_state: 'waiting' })
    }
    // The tick was for what the line contained before it was removed.
    rows.update(shopping_lines, lineId, { ticked_at: null })
  }

  /** Restores what was removed with a recipe, even if a change to one of its lines has already restored that line. */
  function restoreRecipe(recipeId: string): void {
    const recipe = rows.find(shopping_recipes, recipeId)
    if (!recipe) return
    const { deleted_at: removedAt, client_updated_at: changedAt } = recipe
    for (const { source } of seenSources) {
      if (source.shopping_recipe_id !== recipeId || source.deleted_at === null) continue
      if (removedAt || source.deleted_at === changedAt) changeSource(source, { deleted_at: null })
    }
  }

  /** Moves the line's sources to a new line if they were added after the device had seen the line. */
  function moveUnseenSources(lineId: string): void {
    const line = rows.find(shopping_lines, lineId)
    const unseen = liveSources(Sql`line_id`, lineId).filter(({ id }) => !seenAt.has(id))
    if (!line || unseen.length === 0) return
    const id = newId()
    const { user_id, name, aisle_id, unit } = line
    const times = { created_at: now, updated_at: now }
    rows.insert(shopping_lines, { id, user_id, name, aisle_id, unit, ...times })
    for (const source of unseen) changeSource(source, { line_id: id, sort_state: 'waiting' })
  }

  /** Sorts a line again, because it may be merged with others of the same name now that it is no longer ticked. */
  function sortAgain(lineId: string): void {
    for (const { id } of liveSources(Sql`line_id`, lineId)) {
      rows.update(shopping_sources, id, { sort_state: 'waiting', updated_at: now })
    }
  }

  /**
   * Unticks lines, and removes their typed amounts, if one device changed them while another changed the recipe or its
   * servings, and more is needed now.
   */
  function untickGrown(): void {
    for (const { id: recipeId, scale: seenScale = Number.POSITIVE_INFINITY } of seen) {
      const recipe = rows.find(shopping_recipes, recipeId)
      if (!recipe) continue
      for (const source of liveSources(Sql`shopping_recipe_id`, recipeId)) {
        const { id, line_id: lineId, original_text: text } = source
        const line = seenAt.has(lineId) ? rows.find(shopping_lines, lineId) : undefined
        if (!line || !isChanged(line)) continue
        const amount = amountOf(source.amount)
        const before = { text, amount: seenAmounts.get(id) ?? amount, scale: seenScale }
        if (!needsMore({ before, after: { text, amount, scale: recipe.scale } })) continue
        const fields = { ticked_at: null, amount_by_person: null }
        rows.update(shopping_lines, lineId, { ...fields, updated_at: now })
        sortAgain(lineId)
      }
    }
  }

  return {
    /** Restores the state of the list that the write was based on. */
    prepare({ table, id, fields }: Upsert): void {
      const row = rows.find(SHOPPING_TABLES[table], id)
      const isGone = row !== undefined && row.deleted_at !== null
      if (table === 'shopping_recipes') restoreRecipe(id)
      if (table === 'shopping_lines') {
        if (isGone) restoreLine(id, fields)
        else if (fields.tickedAt || fields.amountByPerson) moveUnseenSources(id)
        else if (fields.tickedAt === null) sortAgain(id)
      }
      if (table !== 'shopping_sources') return
      if (fields.shoppingRecipeId) restoreRecipe(fields.shoppingRecipeId)
      const source = rows.find(shopping_sources, id)
      // The write may move the source away from a line that the device has never seen. If that line has no other
      // sources, it must be removed.
      if (source) recordAffected(source)
      if (source && isGone && fields.originalText !== undefined) {
        changeSource(source, { deleted_at: null })
      }
    },

    /** Keeps rows that have changed since the device saw them, unless their line is ticked. */
    findDeletionsToSkip(writes: readonly ShoppingWrite[]): (write: ShoppingWrite) => boolean {
      const deletions = writes.filter(({ op }) => op === 'delete')
      const removed = lastOfEach(deletions, ({ table, id }) => `${table} ${id}`)
      const keptIds = new Set<string | null>()
      for (const { table, id } of removed) {
        if (table === 'shopping_lines') {
          const line = rows.find(shopping_lines, id)
          if (line && line.ticked_at === null && isChanged(line)) keptIds.add(id)
        }
        if (table === 'shopping_recipes') {
          const recipe = rows.find(shopping_recipes, id)
          const hasMore = liveSources(Sql`shopping_recipe_id`, id).some(
            (source) => !seenAt.has(source.id),
          )
          if (recipe && (hasMore || isChanged(recipe))) keptIds.add(id)
        }
      }
      for (const { table, id } of removed) {
        const source = table === 'shopping_sources' ? rows.find(shopping_sources, id) : undefined
        if (!source || isTicked(source.line_id)) continue
        const isWanted = keptIds.has(source.line_id) || keptIds.has(source.shopping_recipe_id)
        if (isWanted || isChanged(source)) keptIds.add(id)
      }
      return ({ op, id }) => op === 'delete' && keptIds.has(id)
    },

    /** Removes lines and recipes that have lost all sources, and restores those that have sources again. */
    settle(writes: readonly ShoppingWrite[]): void {
      untickGrown()
      for (const { table, id } of writes) {
        const source = table === 'shopping_sources' ? rows.find(shopping_sources, id) : undefined
        if (source) recordAffected(source)
      }
      for (const id of affected.lines) {
        const hasSources = liveSources(Sql`line_id`, id).length > 0
        rows.update(shopping_lines, id, { deleted_at: hasSources ? null : now, updated_at: now })
      }
      for (const id of affected.recipes) {
        const hasSources = liveSources(Sql`shopping_recipe_id`, id).length > 0
        rows.update(shopping_recipes, id, { deleted_at: hasSources ? null : now, updated_at: now })
      }
    },
  }
}

/** Whether a change to a line shows that the person still needs it. */
function wantsLine({ tickedAt, name, aisleId, amountByPerson }: LineFields): boolean {
  return tickedAt === null || name !== undefined || Boolean(aisleId) || Boolean(amountByPerson)
}
