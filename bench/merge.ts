import { planMerge } from '@fendles/core/text-merge/merge'
import { NOTE_PUSH_CONTENT_MAX_LENGTH } from '../core/limits/limits'

const GOAL_SECONDS = 2
const WORDS = 'we met at the old harbour and ate fish with lemon while boats came in from sea'

let randomState = 1
const items = noteOf((line) => `- [ ] item ${line} ${sentence(5)}`)
const lines = items.split('\n')
const sentences = () => noteOf(() => sentence(9))
const plain = sentences()

/** The original text of a note, and the two versions to merge. */
const MERGES: Record<string, [string, string, string]> = {
  'a word at each end': [items, `First ${items}`, `${items} last`],
  'a word here and there': [items, everyHundredth(0, 'one'), everyHundredth(50, 'other')],
  'a word in each line': [items, items.replaceAll('item', 'one'), items.replaceAll('] ', '] a ')],
  'a word in each line, few different words': [
    plain,
    plain.replace(/^/gm, 'one '),
    plain.replace(/$/gm, ' other'),
  ],
  'everything replaced by the same few words': [plain, sentences(), sentences()],
  'the order turned around, all ticked': [
    items,
    lines.toReversed().join('\n'),
    items.replaceAll('[ ]', '[x]'),
  ],
  'equal signs': [
    noteOf(() => '='.repeat(1000)),
    noteOf(() => `${'='.repeat(999)}a`),
    noteOf(() => `b${'='.repeat(999)}`),
  ],
  'a single line': [plain, `One ${plain}`, `${plain} other`].map((text) =>
    text.replaceAll('\n', ' '),
  ) as [string, string, string],
  'line breaks': [noteOf(() => ''), noteOf(() => 'a'), noteOf(() => 'b\n')],
}

for (const [name, texts] of Object.entries(MERGES)) {
  const [base, current, wanted] = texts.map(cutToLimit) as [string, string, string]
  // Take the fastest of three runs, because other work on the machine can slow a run down.
  const times = [1, 2, 3].map(() => {
    const started = performance.now()
    planMerge(base, current, wanted)
    return (performance.now() - started) / 1000
  })
  const time = Math.min(...times).toFixed(2)
  console.log(
    `merging a note of the largest size, ${name}: ${time} s (goal: at most ${GOAL_SECONDS})`,
  )
}

function everyHundredth(offset: number, word: string): string {
  return lines.map((line, i) => (i % 100 === offset ? `${line} ${word}` : line)).join('\n')
}

function noteOf(lineAt: (line: number) => string): string {
  const written: string[] = []
  // Leaves room for the text that the two versions add.
  for (let size = 0; size < NOTE_PUSH_CONTENT_MAX_LENGTH * 0.9; ) {
    const line = lineAt(written.length)
    written.push(line)
    size += line.length + 1
  }
  return written.join('\n')
}

function cutToLimit(text: string): string {
  return text.slice(0, NOTE_PUSH_CONTENT_MAX_LENGTH)
}

function sentence(length: number): string {
  const list = WORDS.split(' ')
  return Array.from({ length }, () => {
    randomState = (randomState * 1103515245 + 12345) % 2147483648
    return list[(randomState >> 8) % list.length]
  }).join(' ')
}
