import { Sql } from '../schema/sql'

/**
 * An SQL condition that is true if the thing must be kept: the person created or changed it, a note refers to it, or it
 * is synced with a calendar. Lists leave out all other things. An occurrence is kept with its series. `table` is the
 * name or alias of `entities` in the surrounding query.
 */
export function keptThingSql(table: Sql): Sql {
  return Sql`(CASE WHEN ${table}.occurrence_of IS NULL THEN ${isKeptSql(table)}
    ELSE EXISTS (
      SELECT 1 FROM entities AS kept_series
      WHERE kept_series.id = ${table}.occurrence_of AND ${isKeptSql(Sql`kept_series`)}
    ) END)`
}

function isKeptSql(thing: Sql): Sql {
  return Sql`(
    ${thing}.created_by = 'user'
    OR ${thing}.name_status = 'corrected'
    OR ${thing}.state IS NOT NULL
    OR EXISTS (
      SELECT 1 FROM item_entities AS kept_link
      WHERE kept_link.entity_id = ${thing}.id AND kept_link.deleted_at IS NULL
        AND (kept_link.created_by = 'user' OR ${isInLiveNoteSql(Sql`kept_link`)})
    )
    OR EXISTS (
      SELECT 1 FROM named_things AS kept_naming
      WHERE kept_naming.entity_id = ${thing}.id AND kept_naming.deleted_at IS NULL
        AND (kept_naming.verdict IS NULL OR kept_naming.verdict = 'confirmed')
        AND ${isInLiveNoteSql(Sql`kept_naming`)}
    )
    OR EXISTS (
      SELECT 1 FROM entity_categories AS kept_filing
      WHERE kept_filing.entity_id = ${thing}.id AND kept_filing.deleted_at IS NULL
        AND kept_filing.assigned_by = 'user'
    )
    OR EXISTS (
      SELECT 1 FROM synced_records AS kept_record
      WHERE kept_record.local_id = ${thing}.id AND kept_record.deleted_at IS NULL
    )
    OR ${hasEditedAttributeSql(Sql`${thing}.attribute_meta`)}
  )`
}

function isInLiveNoteSql(row: Sql): Sql {
  return Sql`EXISTS (
    SELECT 1 FROM items AS kept_note
    WHERE kept_note.id = ${row}.item_id AND kept_note.deleted_at IS NULL
  )`
}

/**
 * Whether the person has edited one of the thing's attributes. Uses CASE, because AND doesn't guarantee that the type
 * is checked before the value is read.
 */
function hasEditedAttributeSql(meta: Sql): Sql {
  return Sql`CASE WHEN json_valid(${meta}) THEN json_type(${meta}) = 'object' AND EXISTS (
    SELECT 1 FROM json_each(${meta}) AS mark
    WHERE CASE mark.type WHEN 'object' THEN json_extract(mark.value, '$.source') = 'user' ELSE 0 END
  ) ELSE 0 END`
}
