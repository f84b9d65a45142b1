import { readFileSync } from 'node:fs'
import { Lexer } from 'marked'
import { remark } from 'remark'
import remarkGfm from 'remark-gfm'
import { analysisOf, clearCodecMemory } from '../core/note-text/reader'
import { serializeMarkdown } from '../core/note-text/writer'
import { mediansInTurn } from './mediansInTurn'

const ROUNDS = 15

const NOTES = {
  'typed note': Array.from({ length: 240 }, (_, index) => typedDay(index + 1)).join('\n'),
  'pasted README': readFileSync('node_modules/lib0/README.md', 'utf8'),
}

const markdown = remark().use(remarkGfm)

for (const [name, text] of Object.entries(NOTES)) {
  const [ours = 0, theirs = 0, reading = 0, lexing = 0] = await mediansInTurn(
    ROUNDS,
    [
      () => serializeMarkdown(analysisOf(text).doc),
      () => markdown.stringify(markdown.parse(text)),
      () => analysisOf(text),
      () => new Lexer({ gfm: true, breaks: true }).lex(text),
    ].map((work) => fromCold(work)),
  )
  const faster = (theirs / ours).toFixed(1)
  const slower = (reading / lexing).toFixed(1)
  console.log(`${name}: reading and writing is ${faster} times as fast as remark (goal: 3)`)
  console.log(`${name}: reading takes ${slower} times as long as lexing alone (goal: at most 3)`)
}

function fromCold(work: () => unknown): () => Promise<void> {
  return async () => {
    clearCodecMemory()
    work()
  }
}

/** The text of each day is different, because the parser would take repeated lines from its cache. */
function typedDay(day: number): string {
  return `# Day ${day}

Call the *garden* people about the **plum tree** and ask for Ann, number ${day}.
They open at ${day}, see [their page ${day}](https://example.com/garden) or https://example.com/${day}

- [ ] Buy milk, bread and ${day} lemons
- [x] Send the ==signed== form ${day}
- Ideas for trip ${day}
  - The old harbour at ${day}
  - Lunch ${day} at the ++small++ place

> Well begun is ${day} times half done.

| Day ${day} | Plan ${day} |
| --- | --- |
| Friday ${day} | Pack ${day} |
`
}
