import { joinSql, quoteText, Sql } from '../schema/sql'

type NamedRows = {
  table: Sql
  /** The rows, as `named`, joined with the notes that show them. */
  from: Sql
  noteId: Sql
  /** The kind of a thing. Null for pages. */
  kind: Sql
  isShown(row: Sql): Sql
  /** The names in a row, separated by commas. */
  names(row: Sql): Sql
}

/** Details of things that are names of people, companies and places. */
const NAMES_IN_DETAILS = [
  'authors',
  'director',
  'cast',
  'showName',
  'publisher',
  'venue',
  'brand',
  'model',
  'merchant',
  'siteName',
  'venueName',
]

/**
 * What the app shows on a note besides its text: things, linked pages and the page it was made from, with the names of
 * those who made them. The note is found by all of these names. In SQL, because devices keep an index of them.
 */
export const NAMED_ROWS: readonly NamedRows[] = [
  {
    table: Sql`entities`,
    from: Sql`entities AS named JOIN item_entities AS link
      ON link.entity_id = named.id AND link.deleted_at IS NULL`,
    noteId: Sql`link.item_id`,
    kind: Sql`named.kind`,
    isShown: (thing) => Sql`${thing}.deleted_at IS NULL AND ${thing}.kind <> 'task'`,
    names: (thing) =>
      namesSql([Sql`${thing}.name`, Sql`${thing}.formatted_address`], {
        json: Sql`${thing}.attributes`,
        properties: NAMES_IN_DETAILS,
      }),
  },
  {
    table: Sql`named_things`,
    from: Sql`named_things AS named`,
    noteId: Sql`named.item_id`,
    kind: Sql`NULL`,
    isShown: (page) => Sql`${page}.deleted_at IS NULL
      AND ifnull(${page}.verdict, '') NOT IN ('rejected', 'removed')`,
    names: (page) =>
      namesSql([], { json: Sql`${page}.match`, properties: ['title', 'creator', 'site'] }),
  },
  {
    table: Sql`items`,
    from: Sql`items AS named`,
    noteId: Sql`named.id`,
    kind: Sql`NULL`,
    isShown: (note) => Sql`${note}.deleted_at IS NULL AND ${note}.enrichment IS NOT NULL`,
    names: (note) =>
      namesSql([], { json: Sql`${note}.enrichment`, properties: ['title', 'author', 'siteName'] }),
  },
]

/** Selects the `names` on a note, each with the `kind` of the thing. */
export function namesOnNoteSql(note: Sql): Sql {
  const selects = NAMED_ROWS.map(
    ({ from, noteId, kind, isShown, names }) =>
      Sql`SELECT ${kind} AS kind, ${names(Sql`named`)} AS names FROM ${from}
      WHERE ${noteId} = ${note} AND ${isShown(Sql`named`)}`,
  )
  return joinSql(selects, ' UNION ALL ')
}

type InJson = { json: Sql; properties: readonly string[] }

/** Each property is a text or a list of texts. */
function namesSql(columns: readonly Sql[], { json, properties }: InJson): Sql {
  const inJson = Sql`SELECT name.value FROM json_each(iif(json_valid(${json}), ${json}, '{}')) AS detail,
      json_each(iif(detail.type = 'array', detail.value, json_array(detail.value))) AS name
    WHERE detail.key IN (${joinSql(properties.map(quoteText))}) AND name.type = 'text'`
  const all = [...columns.map((column) => Sql`SELECT ${column} AS value`), inJson]
  return Sql`(SELECT group_concat(value, ', ') FROM (${joinSql(all, ' UNION ALL ')}) WHERE value <> '')`
}
