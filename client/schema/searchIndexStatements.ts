import { PLAIN_LETTERS } from '@fendles/core/search/foldLetters'

/**
 * The indexes hold no text of their own, so SQLite must be told the very words that it indexed
 * when an entry goes. That is why the triggers look at whether the old row was live.
 */
const INDEXED = [
  // In the order in which ranking weighs the columns.
  { table: 'items', columns: ['content', 'place_label', 'title'] },
  { table: 'entities', columns: ['name'] },
]

/**
 * Accents don't count, also where a letter has two of them, as in Vietnamese. The signs that write
 * the vowels of Hindi belong to its words; the one that makes an emoji colourful to none.
 */
const WORDS = `tokenize="unicode61 remove_diacritics 2 categories 'L* N* Co Mn Mc' separators '\ufe0e\ufe0f'"`

export const SEARCH_INDEX_TABLE_STATEMENTS = INDEXED.flatMap(({ table, columns }) => [
  `CREATE VIRTUAL TABLE IF NOT EXISTS "${table}_fts" USING fts5(${columns.join(', ')}, content='${table}', content_rowid='rowid', ${WORDS})`,
  `CREATE VIRTUAL TABLE IF NOT EXISTS "${table}_fts_vocab" USING fts5vocab("${table}_fts", 'row')`,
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
    fillPart: `${fill} AND "rowid" > ? AND "rowid" <= ?`,
    /** The row in `client_state` that says up to which row id the index is filled. */
    filledTo,
    /** What is not in the index yet can't be taken out of it either. */
    triggers: triggersOf(index, (row) => {
      const filled = `(SELECT value + 0 FROM client_state WHERE name = '${filledTo}')`
      return `${row}."rowid" <= ${filled}`
    }),
  }
})

export const SEARCH_INDEX_TRIGGER_DROP_STATEMENTS = INDEXED.flatMap(({ table }) =>
  ['ai', 'au', 'ad'].map((event) => `DROP TRIGGER IF EXISTS "${table}_fts_${event}"`),
)

export const SEARCH_INDEX_DROP_STATEMENTS = [
  ...SEARCH_INDEX_TRIGGER_DROP_STATEMENTS,
  ...INDEXED.flatMap(({ table }) => [
    `DROP TABLE IF EXISTS "${table}_fts_vocab"`,
    `DROP TABLE IF EXISTS "${table}_fts"`,
  ]),
]

type Index = (typeof INDEXED)[number]

function fillStatements({ table, columns }: Index): [clear: string, fill: string] {
  return [
    `INSERT INTO "${table}_fts"("${table}_fts") VALUES ('delete-all')`,
    `INSERT INTO "${table}_fts"(rowid, ${columns.join(', ')})
  SELECT "rowid", ${valuesOf('', columns)} FROM "${table}" WHERE "deleted_at" IS NULL`,
  ]
}

/** They keep an index in step with its table; with `isFilled`, only for those rows. */
function triggersOf({ table, columns }: Index, isFilled?: (row: 'NEW' | 'OLD') => string) {
  const names = columns.join(', ')
  const isChanged = columns.map((name) => `OLD."${name}" IS NOT NEW."${name}"`).join(' OR ')
  const when = (row: 'NEW' | 'OLD', condition: string) =>
    isFilled ? `(${condition}) AND ${isFilled(row)}` : condition
  return [
    `CREATE TRIGGER IF NOT EXISTS "${table}_fts_ai" AFTER INSERT ON "${table}" WHEN ${when('NEW', 'NEW."deleted_at" IS NULL')} BEGIN
  INSERT INTO "${table}_fts"(rowid, ${names}) VALUES (NEW."rowid", ${valuesOf('NEW.', columns)});
END`,
    `CREATE TRIGGER IF NOT EXISTS "${table}_fts_au" AFTER UPDATE OF ${names}, deleted_at ON "${table}"
  WHEN ${when('OLD', `${isChanged} OR (OLD."deleted_at" IS NULL) IS NOT (NEW."deleted_at" IS NULL)`)} BEGIN
  INSERT INTO "${table}_fts"("${table}_fts", rowid, ${names})
    SELECT 'delete', OLD."rowid", ${valuesOf('OLD.', columns)} WHERE OLD."deleted_at" IS NULL;
  INSERT INTO "${table}_fts"(rowid, ${names})
    SELECT NEW."rowid", ${valuesOf('NEW.', columns)} WHERE NEW."deleted_at" IS NULL;
END`,
    `CREATE TRIGGER IF NOT EXISTS "${table}_fts_ad" AFTER DELETE ON "${table}" WHEN ${when('OLD', 'OLD."deleted_at" IS NULL')} BEGIN
  INSERT INTO "${table}_fts"("${table}_fts", rowid, ${names})
    VALUES ('delete', OLD."rowid", ${valuesOf('OLD.', columns)});
END`,
  ]
}

function valuesOf(row: 'NEW.' | 'OLD.' | '', columns: string[]): string {
  return columns.map((name) => indexedText(`${row}"${name}"`)).join(', ')
}

/** The text as `foldLetters` has it, as far as the index doesn't fold it by itself. */
function indexedText(column: string): string {
  const isPlain = `octet_length(${column}) = length(${column})`
  return `CASE WHEN ${isPlain} THEN ${column} ELSE ${withPlainLetters(column)} END`
}

function withPlainLetters(column: string): string {
  const letters = [...PLAIN_LETTERS].flatMap(([letter, plain]) =>
    // Some have no capital, as in Arabic, or one of several letters, as "ß".
    [...new Set([letter, letter.toUpperCase()])]
      .filter(({ length }) => length === 1)
      .map((one) => [one, plain]),
  )
  return letters.reduce((text, [from, to]) => `replace(${text}, '${from}', '${to}')`, column)
}

const NEW_HAS_WORDS = hasText('NEW')
const OLD_HAS_WORDS = hasText('OLD')

export const RECORDINGS_INDEX_STATEMENTS = [
  `CREATE VIRTUAL TABLE "recordings_fts" USING fts5(transcript_text, content='recordings', content_rowid='rowid', ${WORDS})`,
  `CREATE TRIGGER "recordings_fts_ai" AFTER INSERT ON "recordings" WHEN ${NEW_HAS_WORDS} BEGIN
  INSERT INTO "recordings_fts"(rowid, transcript_text) VALUES (NEW."rowid", ${indexedText('NEW."transcript_text"')});
END`,
  `CREATE TRIGGER "recordings_fts_au" AFTER UPDATE OF "transcript_text", "deleted_at" ON "recordings"
  WHEN (${OLD_HAS_WORDS}) OR (${NEW_HAS_WORDS}) BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text)
    SELECT 'delete', OLD."rowid", ${indexedText('OLD."transcript_text"')} WHERE ${OLD_HAS_WORDS};
  INSERT INTO "recordings_fts"(rowid, transcript_text)
    SELECT NEW."rowid", ${indexedText('NEW."transcript_text"')} WHERE ${NEW_HAS_WORDS};
END`,
  `CREATE TRIGGER "recordings_fts_ad" AFTER DELETE ON "recordings" WHEN ${OLD_HAS_WORDS} BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text) VALUES ('delete', OLD."rowid", ${indexedText('OLD."transcript_text"')});
END`,
]

function hasText(row: 'NEW' | 'OLD'): string {
  return `${row}."deleted_at" IS NULL AND ${row}."transcript_text" IS NOT NULL AND trim(${row}."transcript_text") <> ''`
}
