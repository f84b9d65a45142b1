import { joinSql, quoteText, Sql } from '@fendles/core/schema/sql'
import { PLAIN_LETTERS } from '@fendles/core/search/foldLetters'

/**
 * The indexes hold no text of their own, so SQLite must be told the very words that it indexed
 * when an entry goes. That is why the triggers look at whether the old row was live.
 */
const INDEXED = [
  // In the order in which ranking weighs the columns.
  { table: Sql`items`, columns: [Sql`content`, Sql`place_label`, Sql`title`] },
  { table: Sql`entities`, columns: [Sql`name`] },
]

/**
 * Accents don't count, also where a letter has two of them, as in Vietnamese. The signs that write
 * the vowels of Hindi belong to its words; the one that makes an emoji colourful to none.
 */
const WORDS_SQL = Sql`tokenize="unicode61 remove_diacritics 2 categories 'L* N* Co Mn Mc' separators '\ufe0e\ufe0f'"`

export const SEARCH_INDEX_TABLE_STATEMENTS = INDEXED.flatMap(({ table, columns }) => [
  Sql`CREATE VIRTUAL TABLE IF NOT EXISTS "${table}_fts" USING fts5(${joinSql(columns)}, content='${table}', content_rowid='rowid', ${WORDS_SQL})`,
  Sql`CREATE VIRTUAL TABLE IF NOT EXISTS "${table}_fts_vocab" USING fts5vocab("${table}_fts", 'row')`,
])

export const SEARCH_INDEX_FILL_STATEMENTS = INDEXED.flatMap(fillStatements)

export const SEARCH_INDEX_TRIGGER_STATEMENTS = INDEXED.flatMap((index) => triggersOf(index))

/** Of a large library only a part is read at a time, so that nothing else waits for long. */
export const SEARCH_INDEX_FILLINGS = INDEXED.map((index) => {
  const [, fill] = fillStatements(index)
  const filledTo = `search_index_filled:${index.table}`
  return {
    table: index.table,
    /** Takes the row ids between which it reads. */
    fillPart: Sql`${fill} AND "rowid" > ? AND "rowid" <= ?`,
    /** The row in `client_state` that says up to which row id the index is filled. */
    filledTo,
    /** What is not in the index yet can't be taken out of it either. */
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

type Index = (typeof INDEXED)[number]

function fillStatements({ table, columns }: Index): [clear: Sql, fill: Sql] {
  return [
    Sql`INSERT INTO "${table}_fts"("${table}_fts") VALUES ('delete-all')`,
    Sql`INSERT INTO "${table}_fts"(rowid, ${joinSql(columns)})
  SELECT "rowid", ${valuesSql(Sql``, columns)} FROM "${table}" WHERE "deleted_at" IS NULL`,
  ]
}

/** They keep an index in step with its table; with `isFilled`, only for those rows. */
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

/** The text as `foldLetters` has it, as far as the index doesn't fold it by itself. */
function indexedTextSql(column: Sql): Sql {
  const isPlain = Sql`octet_length(${column}) = length(${column})`
  return Sql`CASE WHEN ${isPlain} THEN ${column} ELSE ${withPlainLettersSql(column)} END`
}

function withPlainLettersSql(column: Sql): Sql {
  const letters = [...PLAIN_LETTERS].flatMap(([letter, plain]) =>
    // Some have no capital, as in Arabic, or one of several letters, as "ß".
    [...new Set([letter, letter.toUpperCase()])]
      .filter(({ length }) => length === 1)
      .map((from) => ({ from, to: plain })),
  )
  return letters.reduce(
    (text, { from, to }) => Sql`replace(${text}, ${quoteText(from)}, ${quoteText(to)})`,
    column,
  )
}

const NEW_HAS_WORDS_SQL = hasTextSql(Sql`NEW`)
const OLD_HAS_WORDS_SQL = hasTextSql(Sql`OLD`)

export const RECORDINGS_INDEX_STATEMENTS = [
  Sql`CREATE VIRTUAL TABLE "recordings_fts" USING fts5(transcript_text, content='recordings', content_rowid='rowid', ${WORDS_SQL})`,
  Sql`CREATE TRIGGER "recordings_fts_ai" AFTER INSERT ON "recordings" WHEN ${NEW_HAS_WORDS_SQL} BEGIN
  INSERT INTO "recordings_fts"(rowid, transcript_text) VALUES (NEW."rowid", ${indexedTextSql(Sql`NEW."transcript_text"`)});
END`,
  Sql`CREATE TRIGGER "recordings_fts_au" AFTER UPDATE OF "transcript_text", "deleted_at" ON "recordings"
  WHEN (${OLD_HAS_WORDS_SQL}) OR (${NEW_HAS_WORDS_SQL}) BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text)
    SELECT 'delete', OLD."rowid", ${indexedTextSql(Sql`OLD."transcript_text"`)} WHERE ${OLD_HAS_WORDS_SQL};
  INSERT INTO "recordings_fts"(rowid, transcript_text)
    SELECT NEW."rowid", ${indexedTextSql(Sql`NEW."transcript_text"`)} WHERE ${NEW_HAS_WORDS_SQL};
END`,
  Sql`CREATE TRIGGER "recordings_fts_ad" AFTER DELETE ON "recordings" WHEN ${OLD_HAS_WORDS_SQL} BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text) VALUES ('delete', OLD."rowid", ${indexedTextSql(Sql`OLD."transcript_text"`)});
END`,
]

function hasTextSql(row: Sql): Sql {
  return Sql`${row}."deleted_at" IS NULL AND ${row}."transcript_text" IS NOT NULL AND trim(${row}."transcript_text") <> ''`
}
