import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import {
  databaseFileName,
  earlierFileName,
  legacyDatabaseFileName,
  parseDatabaseFileName,
  SCHEMA_FINGERPRINTS,
  SCHEMA_VERSION,
  schemaFingerprint,
} from './libraryFile'
import { allTables } from './tables'

test('file names contain the version and a hash of the account', () => {
  const name = databaseFileName(idFrom('anna'))
  const account = name.slice(-27, -3)
  expect(databaseFileName(idFrom('ben'))).not.toBe(name)
  expect(parseDatabaseFileName(name)).toEqual({ version: 24, account })
  expect(parseDatabaseFileName(earlierFileName(name))).toEqual({ version: 24, account })
  expect(parseDatabaseFileName(legacyDatabaseFileName(7))).toEqual({ version: 7, account: null })
  const strange = [
    name.replace(account, account.toUpperCase().replace(/\d/g, 'A')),
    name.replace(account, account.slice(1)),
    name.replace(account, `${account}0`),
    `${name}-wal`,
  ]
  expect(strange.map(parseDatabaseFileName)).toEqual([null, null, null, null])
})

test('tables can’t change without a new schema version', () => {
  const advice =
    'The tables changed. For a new column of a device-only table, add it to ADDED_COLUMNS. Otherwise raise SCHEMA_VERSION and note its fingerprint.'
  expect(SCHEMA_FINGERPRINTS[SCHEMA_VERSION], advice).toBe(schemaFingerprint())
})

test('the fingerprint depends on the tables, not on their order', () => {
  expect(schemaFingerprint(allTables.toReversed())).toBe(schemaFingerprint())
  expect(schemaFingerprint(allTables.slice(1))).not.toBe(schemaFingerprint())
})
