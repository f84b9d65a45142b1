import { readFileSync } from 'node:fs'
import { Database } from 'node-sqlite3-wasm'
import { expect, test } from 'vitest'

// The options for compiling SQLite are in two files: iOS uses the `package.json` next to
// `node_modules`, and Android uses the app's. Without full-text search, no library can be created.
test.each([
  ['iPhones', '../../../../package.json'],
  ['Android', '../../../package.json'],
])('includes full-text search in SQLite on %s', (_phone, file) => {
  const settings = JSON.parse(readFileSync(new URL(file, import.meta.url), 'utf8'))
  expect(settings['op-sqlite']).toEqual({ fts5: true })
})

test('runs tests with the same SQLite version as phones', () => {
  const phonePackage = import.meta.resolve('@op-engineering/op-sqlite/package.json')
  const source = readFileSync(new URL('./cpp/sqlite3.h', phonePackage), 'utf8')
  const { version } = new Database().get('SELECT sqlite_version() AS version') ?? {}
  expect(source).toContain(`SQLITE_VERSION        "${version}"`)
})
