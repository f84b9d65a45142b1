import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { groupBy } from '@fendles/core/values/groupBy'
import { expect, test } from 'vitest'

test('no two modules differ only in capital letters, because Macs would mix them up', () => {
  const root = join(import.meta.dirname, '..')
  const files = execFileSync('git', ['ls-files'], { cwd: root, encoding: 'utf8' }).split('\n')
  const modules = new Set(files.map((file) => file.replace(/(\.web)?\.(tsx?|jsx?)$/, '')))
  const alike = groupBy([...modules], (module) => module.toLowerCase())
  expect([...alike.values()].filter((names) => names.length > 1)).toEqual([])
})
