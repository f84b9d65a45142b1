import { DatabaseSync } from 'node:sqlite'
import { beforeEach, expect, test } from 'vitest'
import { Sql } from '../schema/sql'
import { keptThingSql } from './keptThingSql'

let library: DatabaseSync

beforeEach(() => {
  library = new DatabaseSync(':memory:')
  library.exec(`
    CREATE TABLE entities (id, created_by, name_status, state, attribute_meta, occurrence_of);
    CREATE TABLE items (id, deleted_at);
    CREATE TABLE item_entities (item_id, entity_id, created_by, deleted_at);
    CREATE TABLE named_things (item_id, entity_id, verdict, deleted_at);
    CREATE TABLE entity_categories (entity_id, assigned_by, deleted_at);
    CREATE TABLE synced_records (local_id, deleted_at);
    INSERT INTO items VALUES ('live', NULL), ('gone', 'then');
  `)
})

const THING = `INSERT INTO entities (id, created_by) VALUES ('thing', 'llm');`

test.each([
  ['nothing else', '', false],
  ['a state', `UPDATE entities SET state = 'read'`, true],
  ['a corrected name', `UPDATE entities SET name_status = 'corrected'`, true],
  [
    'an attribute entered by the person',
    `UPDATE entities SET attribute_meta = '{"a":"b","c":{"source":"user"}}'`,
    true,
  ],
  [
    'an attribute from a shop',
    `UPDATE entities SET attribute_meta = '{"a":{"source":"shop"}}'`,
    false,
  ],
  [
    'attribute sources stored as a list',
    `UPDATE entities SET attribute_meta = '[{"source":"user"}]'`,
    false,
  ],
  ['unreadable attribute sources', `UPDATE entities SET attribute_meta = '{'`, false],
  ['a link from a note', `INSERT INTO item_entities VALUES ('live', 'thing', 'llm', NULL)`, true],
  [
    'a link from a deleted note',
    `INSERT INTO item_entities VALUES ('gone', 'thing', 'llm', NULL)`,
    false,
  ],
  [
    'a link made by the person, from a deleted note',
    `INSERT INTO item_entities VALUES ('gone', 'thing', 'user', NULL)`,
    true,
  ],
  ['a removed link', `INSERT INTO item_entities VALUES ('live', 'thing', 'user', 'then')`, false],
  [
    'a named thing without a verdict',
    `INSERT INTO named_things VALUES ('live', 'thing', NULL, NULL)`,
    true,
  ],
  [
    'a rejected named thing',
    `INSERT INTO named_things VALUES ('live', 'thing', 'rejected', NULL)`,
    false,
  ],
  [
    'a named thing in a deleted note',
    `INSERT INTO named_things VALUES ('gone', 'thing', NULL, NULL)`,
    false,
  ],
  ['a filing by the person', `INSERT INTO entity_categories VALUES ('thing', 'user', NULL)`, true],
  ['a filing by AI', `INSERT INTO entity_categories VALUES ('thing', 'llm', NULL)`, false],
  ['a calendar record', `INSERT INTO synced_records VALUES ('thing', NULL)`, true],
])('keeps a thing found by AI if it has %s: $2', (_reason, change, isKept) => {
  library.exec(THING + change)
  expect(keptThings()).toEqual(isKept ? ['thing'] : [])
})

test('keeps the dates of a series together with it', () => {
  library.exec(`
    INSERT INTO entities (id, created_by, occurrence_of) VALUES
      ('own series', 'user', NULL), ('its date', 'llm', 'own series'),
      ('found series', 'llm', NULL), ('another date', 'user', 'found series'),
      ('lost date', 'user', 'no series')
  `)
  expect(keptThings()).toEqual(['own series', 'its date'])
})

function keptThings() {
  const rows = library.prepare(
    `SELECT id FROM entities AS e WHERE ${keptThingSql(Sql`e`, 'sqlite')}`,
  )
  return rows.all().map((row) => row.id)
}
