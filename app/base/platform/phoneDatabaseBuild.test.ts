import { readFileSync } from 'node:fs'
import { Database } from 'node-sqlite3-wasm'
import { expect, test } from 'vitest'

// Each phone's build compiles SQLite by what it finds in another file: iPhones in the one beside
// `node_modules`, Android in the app's own. Without this, no library opens there.
test.each([
  ['iPhones', '../../../package.json'],
  ['Android', '../../package.json'],
])('SQLite on %s can search words', (_phone, file) => {
  const settings = JSON.parse(readFileSync(new URL(file, import.meta.url), 'utf8'))
  expect(settings['op-sqlite']).toEqual({ fts5: true })
})

test('the SQLite on which tests try each statement for phones is as old as theirs', () => {
  const phones = import.meta.resolve('@op-engineering/op-sqlite/package.json')
  const source = readFileSync(new URL('./cpp/sqlite3.h', phones), 'utf8')
  const { version } = new Database().get('SELECT sqlite_version() AS version') ?? {}
  expect(source).toContain(`SQLITE_VERSION        "${version}"`)
})
