import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

/** Folders may import only from lines below their own. Folders on the same line don't import each other. */
const ORDER = [
  ['recipes'],
  ['library'],
  ['upload', 'files', 'note-text', 'phone-calendar', 'search', 'chat'],
  ['sync'],
  ['writes'],
  ['reads'],
  ['database'],
  ['schema'],
]

const lineOf = (folder = '') => ORDER.findIndex((line) => line.includes(folder))

test('folders import only from those below them', () => {
  const backward: string[] = []
  for (const file of globSync('*/**/*.ts', { cwd: import.meta.dirname })) {
    // Tests may import from any folder.
    if (/\btest\w*\.ts$/.test(file)) continue
    const code = readFileSync(join(import.meta.dirname, file), 'utf8')
    for (const [, path = ''] of code.matchAll(/ from '(\..+)'/g)) {
      const imported = join(file, '..', path)
      const [folder, importedFolder] = [file, imported].map((name) => name.split('/')[0])
      if (folder !== importedFolder && lineOf(importedFolder) <= lineOf(folder)) {
        backward.push(`${file} → ${imported}`)
      }
    }
  }
  expect(backward).toEqual([])
})
