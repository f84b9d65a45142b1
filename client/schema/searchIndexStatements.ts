import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import { PLAIN_LETTERS } from '@fendles/core/search/foldLetters'

const INDEXED = [
  { table: Sql`items`, columns: [Sql`content`, Sql`place_label`, Sql`title`] },
  { table: Sql`entities`, columns: [Sql`name`] },
]

/**
 * Ignores accents, even if a letter has two, as in Vietnamese. The vowel signs of Hindi count as letters.
 * Variation selectors, which choose between a text and an emoji character, don't.
 */
export const TOKENIZER_SQL = Sql`tokenize="unicode61 remove_diacritics 2 categories 'L* N* Co Mn Mc' separators '\ufe0e\ufe0f'"`

export const SEARCH_INDEX_TABLE_STATEMENTS = INDEXED.flatMap(({ table, columns }) => [
  Sql`CREATE VIRTUAL TABLE IF NOT EXISTS "${table}_fts" USING fts5(${joinSql(columns)}, content='${table}', content_rowid='rowid', ${TOKENIZER_SQL})`,
  Sql`CREATE VIRTUAL TABLE IF NOT EXISTS "${table}_fts_vocab" USING fts5vocab("${table}_fts", 'row')`,
])

export const SEARCH_INDEX_FILL_STATEMENTS = INDEXED.flatMap(fillStatements)

export const SEARCH_INDEX_TRIGGER_STATEMENTS = INDEXED.flatMap((index) => triggersOf(index))

/** Statements that fill the indexes in batches, so that other queries don't have to wait for long. */
export const SEARCH_INDEX_FILLINGS = INDEXED.map((index) => {
  const [, fill] = fillStatements(index)
  const filledTo = `search_index_filled:${index.table}`
  return {
    table: index.table,
    /** Indexes the rows with ids in a range, given as two parameters. */
    fillPart: Sql`${fill} AND "rowid" > ? AND "rowid" <= ?`,
    /** The library fact with the last row id that has been indexed. */
    filledTo,
    /** Triggers for use while the index is being filled. They ignore rows that aren't indexed yet. */
    triggers: triggersOf(index, (row) => {
      const filled = Sql`(SELECT value + 0 FROM client_state WHERE name = ${quoteText(filledTo)})`
      return Sql`${row}."rowid" <= ${filled}`
    }),
  }
})

export const SEARCH_INDEX_TRIGGER_DROP_STATEMENTS = INDEXED.flatMap(({ table }) =>
  [Sql`ai`, Sql`au`, Sql`ad`].map((event) => Sql`DROP TRIGGER IF EXISTS "${table}_fts_${event}"`),
)

export const SEARCH_INDEX_DROP_STATEMENTS = [
  ...SEARCH_INDEX_TRIGGER_DROP_STATEMENTS,
  ...INDEXED.flatMap(({ table }) => [
    Sql`DROP TABLE IF EXISTS "${table}_fts_vocab"`,
    Sql`DROP TABLE IF EXISTS "${table}_fts"`,
  ]),
]

/**
 * Statements that merge parts of an index. Their parameter is roughly how many database pages to
 * write before stopping. A negative number starts a merge of the whole index, which removes deleted
 * words.
 */
export const SEARCH_INDEX_MERGE_STATEMENTS = [Sql`items`, Sql`entities`, Sql`recordings`].map(
  (table) => Sql`INSERT INTO "${table}_fts"("${table}_fts", rank) VALUES ('merge', ?)`,
)

type Index = (typeof INDEXED)[number]

function fillStatements({ table, columns }: Index): [clear: Sql, fill: Sql] {
  return [
    Sql`INSERT INTO "${table}_fts"("${table}_fts") VALUES ('delete-all')`,
    Sql`INSERT INTO "${table}_fts"(rowid, ${joinSql(columns)})
  SELECT "rowid", ${valuesSql(Sql``, columns)} FROM "${table}" WHERE "deleted_at" IS NULL`,
  ]
}

/**
 * Triggers that update an index when its table changes. With `isFilled`, only for rows that meet that condition. An
 * index doesn't store its text, so to remove a row, SQLite needs exactly the text that was indexed. Deleted rows aren't
 * indexed, so they must not be removed again.
 */
function triggersOf({ table, columns }: Index, isFilled?: (row: Sql) => Sql) {
  const names = joinSql(columns)
  const changes = columns.map((name) => Sql`OLD."${name}" IS NOT NEW."${name}"`)
  const isChanged = joinSql(changes, ' OR ')
  const when = (row: Sql, condition: Sql) =>
    isFilled ? Sql`(${condition}) AND ${isFilled(row)}` : condition
  return [
    Sql`CREATE TRIGGER IF NOT EXISTS "${table}_fts_ai" AFTER INSERT ON "${table}" WHEN ${when(Sql`NEW`, Sql`NEW."deleted_at" IS NULL`)} BEGIN
  INSERT INTO "${table}_fts"(rowid, ${names}) VALUES (NEW."rowid", ${valuesSql(Sql`NEW.`, columns)});
END`,
    Sql`CREATE TRIGGER IF NOT EXISTS "${table}_fts_au" AFTER UPDATE OF ${names}, deleted_at ON "${table}"
  WHEN ${when(Sql`OLD`, Sql`${isChanged} OR (OLD."deleted_at" IS NULL) IS NOT (NEW."deleted_at" IS NULL)`)} BEGIN
  INSERT INTO "${table}_fts"("${table}_fts", rowid, ${names})
    SELECT 'delete', OLD."rowid", ${valuesSql(Sql`OLD.`, columns)} WHERE OLD."deleted_at" IS NULL;
  INSERT INTO "${table}_fts"(rowid, ${names})
    SELECT NEW."rowid", ${valuesSql(Sql`NEW.`, columns)} WHERE NEW."deleted_at" IS NULL;
END`,
    Sql`CREATE TRIGGER IF NOT EXISTS "${table}_fts_ad" AFTER DELETE ON "${table}" WHEN ${when(Sql`OLD`, Sql`OLD."deleted_at" IS NULL`)} BEGIN
  INSERT INTO "${table}_fts"("${table}_fts", rowid, ${names})
    VALUES ('delete', OLD."rowid", ${valuesSql(Sql`OLD.`, columns)});
END`,
  ]
}

function valuesSql(row: Sql, columns: Sql[]): Sql {
  const texts = columns.map((name) => indexedTextSql(Sql`${row}"${name}"`))
  return joinSql(texts)
}

/** Replaces letters like `foldLetters` does, except those that the index replaces by itself. */
function indexedTextSql(column: Sql): Sql {
  const isPlain = Sql`octet_length(${column}) = length(${column})`
  return Sql`CASE WHEN ${isPlain} THEN ${column} ELSE ${withPlainLettersSql(column)} END`
}

export function withPlainLettersSql(column: Sql): Sql {
  const letters = [...PLAIN_LETTERS].flatMap(([letter, plain]) =>
    // Some letters have no capital, as in Arabic, or a capital of several letters, like "ß".
    [...new Set([letter, letter.toUpperCase()])]
      .filter(({ length }) => length === 1)
      .map((from) => ({ from, to: plain })),
  )
  return letters.reduce(
    (text, { from, to }) => Sql`replace(${text}, ${quoteText(from)}, ${quoteText(to)})`,
    column,
  )
}

const NEW_HAS_TEXT_SQL = hasTextSql(Sql`NEW`)
const OLD_HAS_TEXT_SQL = hasTextSql(Sql`OLD`)

export const RECORDINGS_INDEX_STATEMENTS = [
  Sql`CREATE VIRTUAL TABLE "recordings_fts" USING fts5(transcript_text, content='recordings', content_rowid='rowid', ${TOKENIZER_SQL})`,
  Sql`CREATE TRIGGER "recordings_fts_ai" AFTER INSERT ON "recordings" WHEN ${NEW_HAS_TEXT_SQL} BEGIN
  INSERT INTO "recordings_fts"(rowid, transcript_text) VALUES (NEW."rowid", ${indexedTextSql(Sql`NEW."transcript_text"`)});
END`,
  Sql`CREATE TRIGGER "recordings_fts_au" AFTER UPDATE OF "transcript_text", "deleted_at" ON "recordings"
  WHEN (${OLD_HAS_TEXT_SQL}) OR (${NEW_HAS_TEXT_SQL}) BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text)
    SELECT 'delete', OLD."rowid", ${indexedTextSql(Sql`OLD."transcript_text"`)} WHERE ${OLD_HAS_TEXT_SQL};
  INSERT INTO "recordings_fts"(rowid, transcript_text)
    SELECT NEW."rowid", ${indexedTextSql(Sql`NEW."transcript_text"`)} WHERE ${NEW_HAS_TEXT_SQL};
END`,
  Sql`CREATE TRIGGER "recordings_fts_ad" AFTER DELETE ON "recordings" WHEN ${OLD_HAS_TEXT_SQL} BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text) VALUES ('delete', OLD."rowid", ${indexedTextSql(Sql`OLD."transcript_text"`)});
END`,
]

function hasTextSql(row: Sql): Sql {
  return Sql`${row}."deleted_at" IS NULL AND ${row}."transcript_text" IS NOT NULL AND trim(${row}."transcript_text") <> ''`
}
