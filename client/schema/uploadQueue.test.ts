import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const ROOT = join(import.meta.dirname, '../..')

test('only `uploadQueue.ts` names the sync engine’s queue', () => {
  const files = globSync('{app,bench,client,core,server,tests}/**/*.{ts,tsx}', {
    cwd: ROOT,
    exclude: ['**/node_modules/**'],
  })
  const naming = files.filter((file) =>
    /\b(?:ps|powersync)_crud\b/.test(readFileSync(join(ROOT, file), 'utf8')),
  )
  expect(naming).toEqual(['client/schema/uploadQueue.ts'])
})
