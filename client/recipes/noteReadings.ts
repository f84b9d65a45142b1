import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { recipeSourceJobSchema, type SourceJob } from '@fendles/core/recipes/records/recordContents'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { makeRead, type Read } from '../reads/makeRead'

/** The state of reading a recipe from a note. */
export type NoteReading = {
  recipeId: ThingId
  name: string
  /** False if the person removed the recipe. The server then doesn't add it again by itself. */
  isLinked: boolean
  /** Whether the server has ever read the recipe. */
  isRead: boolean
  /** The latest reading, if any. */
  job: { id: string; revision: number; content: SourceJob } | null
}

type Row = {
  recipeId: ThingId
  name: string
  isLinked: 0 | 1
  isRead: 0 | 1
  jobId: string | null
  revision: number
  content: string | null
}

/** Includes recipes that the person removed. */
export function noteReadingsRead(noteId: NoteId): Read<Row> {
  return makeRead(
    Sql`SELECT e.id AS recipeId, e.name,
      link.deleted_at IS NULL AND e.deleted_at IS NULL AS isLinked,
      EXISTS (SELECT 1 FROM recipe_records v WHERE v.recipe_id = e.id AND v.deleted_at IS NULL
        AND v.content ->> '$.kind' = 'source_revision') AS isRead,
      job.id AS jobId, job.revision, job.content
    FROM item_entities link
    JOIN items note ON note.id = link.item_id AND note.deleted_at IS NULL
    JOIN entities e ON e.id = link.entity_id AND e.kind = 'recipe'
    LEFT JOIN recipe_records job ON job.id = (
      SELECT id FROM recipe_records r WHERE r.recipe_id = e.id AND r.deleted_at IS NULL
        AND r.content ->> '$.kind' = 'source_job' AND r.content ->> '$.itemId' = link.item_id
      ORDER BY r.created_at DESC, r.id DESC LIMIT 1)
    WHERE link.item_id = ? ORDER BY isLinked DESC, e.name, e.id`,
    [noteId],
  )
}

/** Leaves out recipes that the person removed, unless the server has found them again. */
export function noteReadingsOf(rows: readonly Row[]): NoteReading[] {
  return rows
    .map(({ recipeId, name, isLinked, isRead, jobId, revision, content }) => {
      const job = recipeSourceJobSchema.safeParse(parsedJson(content)).data
      const latest = jobId !== null && job ? { id: jobId, revision, content: job } : null
      return { recipeId, name, isLinked: isLinked === 1, isRead: isRead === 1, job: latest }
    })
    .filter(({ isLinked, job }) => isLinked || isFoundAgain(job?.content))
}

/** Whether the server found a recipe again after the person removed it. The person can then restore it. */
function isFoundAgain(job: SourceJob | undefined): boolean {
  return job?.automaticReview === true && job.status === 'incomplete'
}
