import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { UNUSED_CODE } from './unusedCode'

const ROOT = join(import.meta.dirname, '..')
/** Started by Expo, by a build or by hand, so nothing has to import these files. */
const STARTED = /^(app\/routes|scripts)\/|^server\/main\.|\/(codeWorker|heicWorker|page\/main)\./
/** Code that only these files use is still unused. */
const TEST = /\.test\.tsx?$|\/test[A-Z]\w*\.tsx?$|^(app\/dev|bench|tests)\//

/** The first line of a file of which nothing is used. */
const SAYS_UNUSED = /^\/\/ (Nothing uses this yet|Only for tests)\b/

const EXPORT = /^export (?:async )?(?:function\*?|class|const|let) (\w+)/gm
/** Any path in quotes, with the imported names if there are some. Threads are started by the name of their file. */
const PATH = /(?:^(?:import|export) ([^'=]+) from )?'([@.\w][^'\s]*)'/gm

/** `share.ts` and `share.web.ts` are the same module, and a folder stands for its index. */
const moduleOf = (path: string) => path.replace(/(\/index)?(\.(web|ios|android))?(\.tsx?)?$/, '')

type Use = { names: string; isTest: boolean }

test('unused files say so, the list of unused exports is complete, and nothing on it is used', () => {
  const files = globSync('{app,bench,client,core,design,scripts,server,tests}/**/*.{ts,tsx}', {
    cwd: ROOT,
    exclude: ['**/node_modules', 'app/{dist,ios,android}', '**/*.d.ts'],
  }).map((path) => {
    const text = readFileSync(join(ROOT, path), 'utf8')
    const code = text.replace(/^ *(\/\/|\/?\*).*$/gm, '')
    return {
      path,
      module: moduleOf(path),
      code,
      isTest: TEST.test(path),
      saysUnused: SAYS_UNUSED.test(text),
    }
  })

  const usesOf = new Map(files.map(({ module }) => [module, [] as Use[]]))
  for (const { path, module, code, isTest } of files) {
    if (path === 'scripts/unusedCode.ts') continue
    for (const [, names = code, quoted = ''] of code.matchAll(PATH)) {
      const [, ours] = quoted.split('@fendles/')
      const used = moduleOf(ours ?? join(path, '..', quoted))
      if (used !== module) usesOf.get(used)?.push({ names, isTest })
    }
  }

  const wrongFirstLines: string[] = []
  const unused = files.flatMap(({ path, module, code, isTest, saysUnused }) => {
    if (isTest || STARTED.test(path)) return []
    const uses = usesOf.get(module) ?? []
    const isUnused = uses.every((use) => use.isTest)
    if (isUnused !== saysUnused) wrongFirstLines.push(path)
    if (isUnused) return []
    const names = [...code.matchAll(EXPORT)].map(([, name = '']) => name)
    return names.filter((name) => !isUsed(name, code, uses)).map((name) => `${path} ${name}`)
  })
  expect(wrongFirstLines).toEqual([])
  expect(unused.sort()).toEqual(Object.values(UNUSED_CODE).flat().sort())
})

/** An export that only its own file uses counts as unused, unless tests need it: it shouldn't be exported. */
function isUsed(name: string, code: string, uses: readonly Use[]): boolean {
  const word = new RegExp(`\\b${name}\\b`)
  const named = uses.filter(({ names }) => names.startsWith('*') || word.test(names))
  const isUsedHere = code.split(word).length > 2
  return named.some((use) => !use.isTest || isUsedHere)
}
