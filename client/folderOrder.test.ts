import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

/** Each line builds only on those below it, and its own folders don't know each other. */
const ORDER = [
  ['library'],
  ['upload', 'files', 'note-text', 'phone-calendar', 'search', 'chat'],
  ['sync'],
  ['writes'],
  ['reads'],
  ['database'],
  ['schema'],
]

const lineOf = (folder = '') => ORDER.findIndex((line) => line.includes(folder))

test('folders build on each other in one order', () => {
  const backward: string[] = []
  for (const file of globSync('*/**/*.ts', { cwd: import.meta.dirname })) {
    // Tests may open a whole library.
    if (/\btest\w*\.ts$/.test(file)) continue
    const code = readFileSync(join(import.meta.dirname, file), 'utf8')
    for (const [, path = ''] of code.matchAll(/ from '(\..+)'/g)) {
      const imported = join(file, '..', path)
      const [own, other] = [file, imported].map((name) => name.split('/')[0])
      if (own !== other && lineOf(other) <= lineOf(own)) backward.push(`${file} → ${imported}`)
    }
  }
  expect(backward).toEqual([])
})
