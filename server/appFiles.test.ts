import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startTestServer } from './testServer'

const REPEATS = '_expo/static/js/web/repeatEngine-1a2b.js'
const EDITOR = 'assets/parts/editor.3c4d.html'
const ENTRY = '_expo/static/js/web/entry-5e6f.js'

test('pages that were open during an update can still load their files, for a month', async () => {
  const appFolder = mkdtempSync(join(tmpdir(), 'fendles-app-'))
  const build = (files: Record<string, string>) => {
    rmSync(appFolder, { recursive: true })
    for (const [file, text] of Object.entries(files)) {
      mkdirSync(dirname(join(appFolder, file)), { recursive: true })
      writeFileSync(join(appFolder, file), text)
    }
  }
  const page = `<script src="/${ENTRY}">`
  build({ 'index.html': page, [ENTRY]: 'The app', [REPEATS]: 'Repeats', [EDITOR]: 'Editor' })
  const server = await startTestServer({ appFolder })
  onTestFinished(async () => {
    vi.useRealTimers()
    await server.stop()
    rmSync(appFolder, { recursive: true })
  })
  const answerTo = async (path: string) => {
    const answer = await fetch(`${server.url}/${path}`)
    return answer.ok ? answer.text() : answer.status
  }
  // Every address without a file opens the app.
  expect(await answerTo('library')).toBe(page)

  await server.restart(() => build({ 'index.html': 'The next build' }))
  expect(await answerTo(REPEATS)).toBe('Repeats')
  expect(await answerTo(EDITOR)).toBe('Editor')
  expect(await answerTo(ENTRY)).toBe(404)
  expect(await answerTo('library')).toBe('The next build')

  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 24 * 3600_000 })
  await server.restart()
  await expect.poll(() => answerTo(REPEATS)).toBe(404)
  await expect.poll(() => answerTo(EDITOR)).toBe(404)
})
