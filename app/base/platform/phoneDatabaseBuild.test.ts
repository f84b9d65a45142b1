import { readFileSync } from 'node:fs'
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
