/**
 * Both indexes hold no text of their own, so SQLite must be told the very words that it indexed
 * when an entry goes. That is why the triggers look at whether the old row was live.
 */
export const SEARCH_INDEX_TABLE_STATEMENTS = [
  `CREATE VIRTUAL TABLE IF NOT EXISTS "items_fts" USING fts5(content, place_label, title, content='items', content_rowid='rowid')`,
  `CREATE VIRTUAL TABLE IF NOT EXISTS "items_fts_vocab" USING fts5vocab("items_fts", 'row')`,
]

export const SEARCH_INDEX_CLEAR = `INSERT INTO "items_fts"("items_fts") VALUES ('delete-all')`

export const SEARCH_INDEX_BACKFILL = `INSERT INTO "items_fts"(rowid, content, place_label, title)
  SELECT "rowid", "content", "place_label", "title" FROM "items" WHERE "deleted_at" IS NULL`

export const SEARCH_INDEX_TRIGGER_STATEMENTS = [
  `CREATE TRIGGER IF NOT EXISTS "items_fts_ai" AFTER INSERT ON "items" WHEN NEW."deleted_at" IS NULL BEGIN
  INSERT INTO "items_fts"(rowid, content, place_label, title) VALUES (NEW."rowid", NEW."content", NEW."place_label", NEW."title");
END`,
  `CREATE TRIGGER IF NOT EXISTS "items_fts_au" AFTER UPDATE OF "content", "place_label", "title", "deleted_at" ON "items"
  WHEN OLD."content" IS NOT NEW."content" OR OLD."place_label" IS NOT NEW."place_label" OR OLD."title" IS NOT NEW."title"
    OR (OLD."deleted_at" IS NULL) IS NOT (NEW."deleted_at" IS NULL) BEGIN
  INSERT INTO "items_fts"("items_fts", rowid, content, place_label, title)
    SELECT 'delete', OLD."rowid", OLD."content", OLD."place_label", OLD."title" WHERE OLD."deleted_at" IS NULL;
  INSERT INTO "items_fts"(rowid, content, place_label, title)
    SELECT NEW."rowid", NEW."content", NEW."place_label", NEW."title" WHERE NEW."deleted_at" IS NULL;
END`,
  `CREATE TRIGGER IF NOT EXISTS "items_fts_ad" AFTER DELETE ON "items" WHEN OLD."deleted_at" IS NULL BEGIN
  INSERT INTO "items_fts"("items_fts", rowid, content, place_label, title)
    VALUES ('delete', OLD."rowid", OLD."content", OLD."place_label", OLD."title");
END`,
]

export const SEARCH_INDEX_DROP_STATEMENTS = [
  'DROP TRIGGER IF EXISTS "items_fts_ai"',
  'DROP TRIGGER IF EXISTS "items_fts_au"',
  'DROP TRIGGER IF EXISTS "items_fts_ad"',
  'DROP TABLE IF EXISTS "items_fts_vocab"',
  'DROP TABLE IF EXISTS "items_fts"',
]

const NEW_HAS_WORDS = hasWords('NEW')
const OLD_HAS_WORDS = hasWords('OLD')

export const RECORDINGS_INDEX_STATEMENTS = [
  `CREATE VIRTUAL TABLE "recordings_fts" USING fts5(transcript_text, content='recordings', content_rowid='rowid')`,
  `CREATE TRIGGER "recordings_fts_ai" AFTER INSERT ON "recordings" WHEN ${NEW_HAS_WORDS} BEGIN
  INSERT INTO "recordings_fts"(rowid, transcript_text) VALUES (NEW."rowid", NEW."transcript_text");
END`,
  `CREATE TRIGGER "recordings_fts_au" AFTER UPDATE OF "transcript_text", "deleted_at" ON "recordings"
  WHEN (${OLD_HAS_WORDS}) OR (${NEW_HAS_WORDS}) BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text)
    SELECT 'delete', OLD."rowid", OLD."transcript_text" WHERE ${OLD_HAS_WORDS};
  INSERT INTO "recordings_fts"(rowid, transcript_text)
    SELECT NEW."rowid", NEW."transcript_text" WHERE ${NEW_HAS_WORDS};
END`,
  `CREATE TRIGGER "recordings_fts_ad" AFTER DELETE ON "recordings" WHEN ${OLD_HAS_WORDS} BEGIN
  INSERT INTO "recordings_fts"("recordings_fts", rowid, transcript_text) VALUES ('delete', OLD."rowid", OLD."transcript_text");
END`,
]

function hasWords(row: 'NEW' | 'OLD'): string {
  return `${row}."deleted_at" IS NULL AND ${row}."transcript_text" IS NOT NULL AND trim(${row}."transcript_text") <> ''`
}
