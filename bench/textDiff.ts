import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { diff_match_patch } from 'diff-match-patch'
import fastDiff from 'fast-diff'

const paragraphs = Array.from({ length: 120 }, (_, i) => paragraph(i + 1))
const note = paragraphs.join('\n\n')
const middle = Math.floor(note.length / 2)
const pasted = [paragraph(901), paragraph(902), paragraph(903)].join('\n\n')

const CASES: Record<string, string> = {
  'typing a letter': `${note.slice(0, middle)}x${note.slice(middle)}`,
  'typing here and there': paragraphs
    .map((text, i) => (i % 12 === 5 ? text.replace(' ', ' really ') : text))
    .join('\n\n'),
  'pasting paragraphs': note.replace('\n\n', `\n\n${pasted}\n\n`),
  'pasting over a selection': note.slice(0, middle) + pasted + note.slice(middle + 700),
  'moving a paragraph': moved(1, 20, 60),
  'moving ten paragraphs': moved(10, 20, 90),
}

const patcher = new diff_match_patch()
const DIFFS: Record<string, (newText: string) => number> = {
  ours: (newText) => diffToEdits(note, newText).length,
  'fast-diff': (newText) => changesOf(fastDiff(note, newText)),
  'diff-match-patch': (newText) => changesOf(patcher.diff_main(note, newText)),
}

for (const [name, newText] of Object.entries(CASES)) {
  const results = Object.entries(DIFFS).map(([diffName, diff]) => ({
    diffName,
    diff: () => diff(newText),
    edits: diff(newText),
    time: Number.POSITIVE_INFINITY,
  }))
  // The diffs take turns, and only the fastest run of each counts, because other work can slow the machine down.
  for (let round = 0; round < 30; round++) {
    for (const result of results) result.time = Math.min(result.time, timeOf(result.diff))
  }
  const [ours, ...others] = results
  if (!ours) continue
  const ratios = others.map(
    ({ diffName, edits, time }) =>
      `${(time / ours.time).toFixed(2)} times as fast as ${diffName} (${edits})`,
  )
  const time = `${(ours.time * 1000).toFixed(1)} µs`
  console.log(`${name}: ${time} for ${ours.edits} edits, ${ratios.join(', ')}`)
}

function timeOf(work: () => void): number {
  const started = performance.now()
  let times = 0
  while (performance.now() - started < 8) {
    work()
    times++
  }
  return (performance.now() - started) / times
}

/** Counts removed and added text at the same offset as one edit, as `diffToEdits` does. */
function changesOf(diffs: [number, string][]): number {
  return diffs.filter(([kind], i) => kind !== 0 && (diffs[i - 1]?.[0] ?? 0) === 0).length
}

function moved(count: number, from: number, to: number): string {
  const rest = paragraphs.toSpliced(from, count)
  return rest.toSpliced(to, 0, ...paragraphs.slice(from, from + count)).join('\n\n')
}

function paragraph(seed: number): string {
  const words = 'we met at the old harbour and ate fish with lemon while boats came in from sea'
  const list = words.split(' ')
  let state = seed * 7919
  return Array.from({ length: 45 }, () => {
    state = (state * 1103515245 + 12345) % 2147483648
    return list[(state >> 8) % list.length]
  }).join(' ')
}
