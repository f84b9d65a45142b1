import type { ThingId } from '@fendles/core/ids/recordId'
import { recipeRecordOf } from '@fendles/core/recipes/records/recipeRecordOf'
import type { RecipeRecord, RecipeTimer } from '@fendles/core/recipes/records/recordContents'
import type { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../reads/makeRead'

type TimerRow = StoredRow<typeof recipe_records>
export type TimerRecord = RecipeRecord & { content: RecipeTimer }

const TIMERS_SQL = Sql`SELECT * FROM recipe_records
  WHERE deleted_at IS NULL AND content ->> '$.kind' = 'timer'`

export function recipeTimersRead(recipeId: ThingId): Read<TimerRow> {
  return makeRead(Sql`${TIMERS_SQL} AND recipe_id = ? ORDER BY id`, [recipeId])
}

/** Running timers of all recipes, no matter on which device they will ring. */
export function runningTimersRead(): Read<TimerRow> {
  return makeRead(Sql`${TIMERS_SQL} AND content ->> '$.state' = 'running' ORDER BY id`)
}

export function timersOf(rows: readonly TimerRow[]): TimerRecord[] {
  return rows.flatMap((row) => {
    const record = recipeRecordOf(row)
    return record?.content.kind === 'timer' ? [{ ...record, content: record.content }] : []
  })
}

/** Returns a row while the cooking session is unfinished. */
export function openCookRead(sessionId: string): Read<{ id: string }> {
  return makeRead(
    Sql`SELECT id FROM recipe_records
    WHERE id = ? AND deleted_at IS NULL AND content ->> '$.finishedAt' IS NULL`,
    [sessionId],
  )
}

export function firstOpenCookRead(recipeId: ThingId, versionId: string): Read<{ id: string }> {
  return makeRead(
    Sql`SELECT id FROM recipe_records
    WHERE recipe_id = ? AND deleted_at IS NULL AND content ->> '$.kind' = 'cooking_session'
      AND content ->> '$.sourceRevisionId' = ? AND content ->> '$.finishedAt' IS NULL
    ORDER BY id LIMIT 1`,
    [recipeId, versionId],
  )
}
