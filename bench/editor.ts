import { join } from 'node:path'
import { buildSync } from 'esbuild'
import { launchChromium } from '../scripts/chromium'
import type { EditorTimes } from './editor-page/editors'
import { median } from './median'
import { reportRatio } from './reportRatio'

// Compares our note editor with the bare editor library that it uses. Ours misses the goal of taking at most
// 1.5 times as long, because it also handles tasks, links and pictures. The difference is less than a frame.

const ROUNDS = 15

const browser = await launchChromium()
const page = await browser.newPage({ viewport: { width: 393, height: 852 } })
await page.setContent('<!doctype html><body style="margin:0"></body>')
await page.addStyleTag({ content: bundle('../app/parts/editor/page/page.css') })
await page.addScriptTag({ content: bundle('editor-page/editors.ts') })

for (const length of [100_000, 500_000]) {
  const text = noteOf(length)
  const opening = { ours: [] as number[], bare: [] as number[] }
  const typing = { ours: [] as number[], bare: [] as number[] }
  for (let round = 0; round < ROUNDS; round++) {
    for (const editor of ['ours', 'bare'] as const) {
      const times = await page.evaluate(measure, { editor, text })
      opening[editor].push(times.open)
      typing[editor].push(...times.keys)
    }
  }
  const comparison = `a note of ${length} characters, against the bare editor library (goal: 1.5)`
  reportRatio(`opening ${comparison}`, [median(opening.ours), median(opening.bare)])
  reportRatio(`a key press in ${comparison}`, [median(typing.ours), median(typing.bare)])
}
await browser.close()

/** Runs in the page, so it can't use anything from this file. */
async function measure({ editor, text }: { editor: 'ours' | 'bare'; text: string }) {
  const { editors } = globalThis as unknown as { editors: EditorTimes }
  return { open: editors[editor].open(text), keys: await editors[editor].type(text, 10) }
}

function bundle(file: string): string {
  const entryPoints = [join(import.meta.dirname, file)]
  const { outputFiles } = buildSync({ entryPoints, bundle: true, write: false, minify: true })
  return outputFiles[0]?.text ?? ''
}

/** A note with lists, tasks and paragraphs for each of many days. No two days have the same text. */
function noteOf(length: number): string {
  let note = ''
  for (let day = 1; note.length < length; day++) {
    note += `# Day ${day}
Call the *garden* people about the **plum tree** and ask for Ann, number ${day}. They open at ${day}.
- [ ] Buy milk, bread and ${day} lemons
- [x] Send the ==signed== form ${day}
- Ideas for trip ${day}, see https://example.com/${day}

> Well begun is ${day} times half done.

`
  }
  return note.slice(0, length)
}
