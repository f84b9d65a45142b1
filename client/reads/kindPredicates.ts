import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { LibraryKind } from '@fendles/core/things/libraryKinds'
import { isLiveNoteSql, isTopLevelSql } from './noteConditions'
import { typedTaskSql } from './taskConditions'

// A note's kind isn't stored: it follows from what is linked to the note and found in it. These are
// conditions over the alias under which the caller reads `items`. Their own aliases begin with
// "kp_". The "+" before a kind keeps SQLite from walking all things of that kind.

export const NOTE_KINDS = ['recipe', 'article_paper', 'note'] as const satisfies LibraryKind[]

export type NoteKind = (typeof NOTE_KINDS)[number]

function notYetReadSql(note: Sql): Sql {
  return Sql`(${note}.classification_status IN ('pending', 'processing', 'failed'))`
}

function placesSql(note: Sql): Sql {
  return Sql`(${note}.google_place_id IS NOT NULL OR (${note}.lat IS NOT NULL AND ${note}.lng IS NOT NULL))`
}

function kindThingLinkSql(note: Sql, kind: string): Sql {
  return Sql`EXISTS (SELECT 1 FROM item_entities kp_ie JOIN entities kp_e ON kp_e.id = kp_ie.entity_id
    WHERE kp_ie.item_id = ${note}.id AND kp_ie.deleted_at IS NULL AND kp_e.deleted_at IS NULL
      AND +kp_e.kind = ${quoteText(kind)})`
}

function websitesSql(note: Sql): Sql {
  return kindThingLinkSql(note, 'website')
}

/** A recipe that was found in a note and isn't linked to it as a thing yet. */
function unlinkedRecipeRowSql(found: Sql): Sql {
  return Sql`(${found}.kind = 'recipe' AND ${found}.deleted_at IS NULL
    AND (${found}.verdict IS NULL OR ${found}.verdict <> 'removed')
    AND ${found}.status IN ('looking', 'none')
    AND NOT EXISTS (SELECT 1 FROM item_entities kp_nie
      JOIN entities kp_ne ON kp_ne.id = kp_nie.entity_id
      WHERE kp_nie.item_id = ${found}.item_id AND kp_nie.entity_id = ${found}.entity_id
        AND kp_nie.deleted_at IS NULL AND kp_ne.deleted_at IS NULL AND +kp_ne.kind = 'recipe'))`
}

function recipesSql(note: Sql): Sql {
  return Sql`(${kindThingLinkSql(note, 'recipe')} OR EXISTS (SELECT 1 FROM named_things kp_nt
    WHERE kp_nt.item_id = ${note}.id AND ${unlinkedRecipeRowSql(Sql`kp_nt`)}))`
}

/** Linked to an article, or from a web address that the server hasn't finished reading. */
function articlesSql(note: Sql): Sql {
  return Sql`(${kindThingLinkSql(note, 'article_paper')}
    OR (${note}.source_url IS NOT NULL AND ${notYetReadSql(note)}))`
}

/**
 * The notes that may be recipes or articles, which are few. A list asks the predicates below of
 * these alone, or it would go through the whole library to find that it has no recipe.
 */
export const CANDIDATES_SQL = {
  recipe: Sql`${notesLinkedWithSql('recipe')} UNION ALL
    SELECT kp_cn.item_id FROM named_things kp_cn WHERE kp_cn.kind = 'recipe'`,
  article_paper: Sql`${notesLinkedWithSql('article_paper')} UNION ALL
    SELECT kp_ci.id FROM items kp_ci WHERE kp_ci.source_url IS NOT NULL AND kp_ci.deleted_at IS NULL
      AND ${notYetReadSql(Sql`kp_ci`)}`,
}

function notesLinkedWithSql(kind: string): Sql {
  return Sql`SELECT kp_cl.item_id FROM entities kp_ce JOIN item_entities kp_cl ON kp_cl.entity_id = kp_ce.id
    WHERE kp_ce.kind = ${quoteText(kind)} AND kp_ce.deleted_at IS NULL`
}

function articlesKindSql(note: Sql): Sql {
  // What few notes are comes first, so that most need no further look.
  return Sql`(${articlesSql(note)} AND NOT ${placesSql(note)}
    AND NOT ${recipesSql(note)} AND NOT ${websitesSql(note)})`
}

function notesSql(note: Sql): Sql {
  return Sql`(NOT ${recipesSql(note)} AND NOT ${articlesKindSql(note)})`
}

/** A value, one of `NOTE_KINDS`. */
export function kindExpressionText(note: Sql): Sql {
  return Sql`CASE WHEN ${recipesSql(note)} THEN 'recipe'
    WHEN ${articlesKindSql(note)} THEN 'article_paper' ELSE 'note' END`
}

export function recipesPopulationSql(note: Sql): Sql {
  return Sql`(${shownSql(note)} AND ${recipesSql(note)})`
}

export function articlesPopulationSql(note: Sql): Sql {
  return Sql`(${shownSql(note)} AND ${articlesKindSql(note)})`
}

/** Done notes and notes that are nothing but a task are left out. */
export function notesPopulationSql(note: Sql): Sql {
  return Sql`(${shownSql(note)} AND ${note}.status <> 'done' AND NOT ${typedTaskSql(note)}
    AND ${notesSql(note)})`
}

function shownSql(note: Sql): Sql {
  return Sql`${isLiveNoteSql(note)} AND ${isTopLevelSql(note)}`
}

export function doneNoteResidueSql(note: Sql): Sql {
  return Sql`(${note}.status = 'done' AND ${notesSql(note)})`
}

export function typedTaskNoteResidueSql(note: Sql): Sql {
  return Sql`(${typedTaskSql(note)} AND ${notesSql(note)})`
}

/**
 * One row for each recipe, on the earliest note that shows it, and one for each recipe that was
 * found in a note but is no thing yet.
 */
export function recipeRowsSelect(): Sql {
  return Sql`SELECT item_id, entity_id, NULL AS named_thing_id FROM (
      SELECT kp_rl.item_id, kp_rl.entity_id,
        ROW_NUMBER() OVER (PARTITION BY kp_rl.entity_id ORDER BY kp_ri.created_at ASC, kp_ri.id ASC) AS kp_rank
      FROM item_entities kp_rl
      JOIN entities kp_re ON kp_re.id = kp_rl.entity_id
      JOIN items kp_ri ON kp_ri.id = kp_rl.item_id
      WHERE kp_rl.deleted_at IS NULL AND kp_re.deleted_at IS NULL AND +kp_re.kind = 'recipe'
        AND ${shownSql(Sql`kp_ri`)})
    WHERE kp_rank = 1
    UNION ALL
    SELECT kp_rn.item_id, NULL AS entity_id, kp_rn.id AS named_thing_id
    FROM named_things kp_rn JOIN items kp_rj ON kp_rj.id = kp_rn.item_id
    WHERE ${shownSql(Sql`kp_rj`)} AND ${unlinkedRecipeRowSql(Sql`kp_rn`)}`
}
