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
  ['a state', `UPDATE entities SET state = 'read'`],
  ['a corrected name', `UPDATE entities SET name_status = 'corrected'`],
  [
    'an attribute entered by the person',
    `UPDATE entities SET attribute_meta = '{"a":"b","c":{"source":"user"}}'`,
  ],
  ['a link from a note', `INSERT INTO item_entities VALUES ('live', 'thing', 'llm', NULL)`],
  [
    'a link made by the person, from a deleted note',
    `INSERT INTO item_entities VALUES ('gone', 'thing', 'user', NULL)`,
  ],
  [
    'a named thing that the person hasn’t judged',
    `INSERT INTO named_things VALUES ('live', 'thing', NULL, NULL)`,
  ],
  ['a filing by the person', `INSERT INTO entity_categories VALUES ('thing', 'user', NULL)`],
  ['a calendar record', `INSERT INTO synced_records VALUES ('thing', NULL)`],
])('keeps a thing found by AI if it has %s', (_reason, change) => {
  library.exec(THING + change)
  expect(keptThings()).toEqual(['thing'])
})

test.each([
  ['a name', ''],
  ['an attribute from a shop', `UPDATE entities SET attribute_meta = '{"a":{"source":"shop"}}'`],
  [
    'attribute sources stored as a list',
    `UPDATE entities SET attribute_meta = '[{"source":"user"}]'`,
  ],
  ['unreadable attribute sources', `UPDATE entities SET attribute_meta = '{'`],
  ['a link from a deleted note', `INSERT INTO item_entities VALUES ('gone', 'thing', 'llm', NULL)`],
  ['a removed link', `INSERT INTO item_entities VALUES ('live', 'thing', 'user', 'then')`],
  ['a rejected named thing', `INSERT INTO named_things VALUES ('live', 'thing', 'rejected', NULL)`],
  [
    'a named thing in a deleted note',
    `INSERT INTO named_things VALUES ('gone', 'thing', NULL, NULL)`,
  ],
  ['a filing by AI', `INSERT INTO entity_categories VALUES ('thing', 'llm', NULL)`],
])('doesn’t keep a thing found by AI that has only %s', (_reason, change) => {
  library.exec(THING + change)
  expect(keptThings()).toEqual([])
})

test('keeps the occurrences of a series only if it keeps the series', () => {
  library.exec(`
    INSERT INTO entities (id, created_by, occurrence_of) VALUES
      ('own series', 'user', NULL), ('its occurrence', 'llm', 'own series'),
      ('found series', 'llm', NULL), ('another occurrence', 'user', 'found series'),
      ('lost occurrence', 'user', 'no series')
  `)
  expect(keptThings()).toEqual(['own series', 'its occurrence'])
})

function keptThings() {
  const rows = library.prepare(`SELECT id FROM entities AS e WHERE ${keptThingSql(Sql`e`)}`)
  return rows.all().map((row) => row.id)
}
