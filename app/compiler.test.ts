import { readFileSync } from 'node:fs'
import { glob } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { expect, test } from 'vitest'

const root = new URL('..', import.meta.url).pathname
// Use the same compiler as builds do. It is a dependency of Expo's Babel preset.
const requireFromPreset = createRequire(createRequire(import.meta.url).resolve('babel-preset-expo'))
const { transformSync } = requireFromPreset('@babel/core')
const compiler = requireFromPreset('babel-plugin-react-compiler')

type CompilerEvent = {
  kind: string
  fnName?: string | null
  fnLoc?: { start: { line: number } } | null
  detail?: { reason?: string; options?: { reason: string } }
}

function skippedIn(file: string): string[] {
  const code = readFileSync(root + file, 'utf8')
  if (!/\buse[A-Z]|<[A-Z]/.test(code)) return []
  const skipped: string[] = []
  const logger = {
    logEvent(_file: string, { kind, fnLoc, detail }: CompilerEvent) {
      // Functions with 'use no memo' are skipped on purpose.
      if (kind === 'CompileSuccess' || kind === 'CompileSkip') return
      const reason = detail?.options?.reason ?? detail?.reason ?? kind
      skipped.push(`${file}:${fnLoc?.start.line}: ${reason}`)
    },
  }
  transformSync(code, {
    filename: root + file,
    babelrc: false,
    configFile: false,
    code: false,
    parserOpts: { plugins: ['typescript', 'jsx'] },
    plugins: [[compiler, { noEmit: true, logger }]],
  })
  return skipped
}

/** The test compiles the whole app, which can take minutes on a busy machine. */
const SLOW_TEST = { timeout: 900_000 }

test('the React Compiler can memoize every component and hook', SLOW_TEST, async () => {
  const files = await Array.fromAsync(
    glob('{app,design}/**/*.{ts,tsx}', {
      cwd: root,
      exclude: (name) => /^(node_modules|dist.*|ios|android)$|\.test\.ts$/.test(name),
    }),
  )
  expect(files.flatMap(skippedIn)).toEqual([])
})
