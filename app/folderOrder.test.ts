import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

/** Folders may import only from lines below their own. Folders on the same line don't import each other. */
const ORDER = [
  ['features/*'],
  ['parts/capture', 'parts/chat', 'parts/events'],
  ['parts/things', 'parts/writing'],
  ['parts/documents'],
  ['parts/notes', 'parts/shopping'],
  ['parts/recipes'],
  ['parts/files', 'parts/lists', 'parts/voice'],
  [
    'parts/editor',
    'parts/fendles',
    'parts/phone-calendar',
    'parts/places',
    'parts/settings',
    'parts/tasks',
  ],
  ['parts/librarian'],
  ['parts/sharing'],
  ['base/person'],
  ['base/account', 'base/dates'],
  ['base/library', 'base/links'],
  ['base/frame', 'base/platform'],
  ['base/api', 'base/reports'],
  ['base/config'],
]

const folderOf = (file: string) => file.split('/').slice(0, 2).join('/')

function lineOf(folder: string): number {
  const name = folder.startsWith('features/') ? 'features/*' : folder
  const line = ORDER.findIndex((folders) => folders.includes(name))
  if (line < 0) throw new Error(`${folder} has no line in the order yet.`)
  return line
}

test('folders import only from those below them, and features never import each other', () => {
  const backward: string[] = []
  for (const file of globSync('{features,parts,base}/**/*.{ts,tsx}', {
    cwd: import.meta.dirname,
  })) {
    // The order doesn't apply to tests.
    if (/\btest\w*\.tsx?$/.test(file)) continue
    const code = readFileSync(join(import.meta.dirname, file), 'utf8')
    for (const [, far, path = ''] of code.matchAll(/(?:from|import) '(@fendles\/app\/)?(.+)'/g)) {
      if (!far && !path.startsWith('.')) continue
      const imported = far ? path : join(file, '..', path)
      const [folder, importedFolder] = [folderOf(file), folderOf(imported)]
      // Lint forbids imports from root/, routes/ and dev/.
      if (folder === importedFolder || !/^(features|parts|base)\//.test(importedFolder)) continue
      if (lineOf(importedFolder) <= lineOf(folder)) backward.push(`${file} → ${imported}`)
    }
  }
  expect(backward).toEqual([])
})
