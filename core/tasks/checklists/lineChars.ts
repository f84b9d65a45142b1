import * as Y from 'yjs'
import { firstIndex } from '../../values/firstIndex'

/** The permanent id of one character in a note's document. */
export type CharId = { client: number; clock: number }

/** Looks up character ids by offset in a document's text. */
export type LineChars = {
  idAt(offset: number): CharId | null
  /** Where the piece of text at `offset` ends. Each piece was written by one device in one go. */
  endOfPiece(offset: number): number
  /** Whether the document has ever contained the character. */
  holds(id: CharId): boolean
}

type CharRun = CharId & { offset: number; length: number }

export function charKey({ client, clock }: CharId): string {
  return `${client}:${clock}`
}

export function charKeyAt(chars: LineChars, offset: number): string | null {
  const id = chars.idAt(offset)
  return id && charKey(id)
}

export function parseCharKey(key: string | null | undefined): CharId | null {
  const [, client, clock] = /^(\d+):(\d+)$/.exec(key ?? '') ?? []
  return client && clock ? { client: Number(client), clock: Number(clock) } : null
}

export function lineCharsOf(documentText: Y.Text): LineChars {
  const runs = runsOf(documentText)
  const { doc } = documentText
  return {
    idAt(offset) {
      const run = Number.isInteger(offset) && runCovering(runs, offset)
      return run ? { client: run.client, clock: run.clock + offset - run.offset } : null
    },
    endOfPiece(offset) {
      const run = runCovering(runs, offset)
      return run ? run.offset + run.length : offset
    },
    holds: ({ client, clock }) => doc !== null && clock < Y.getState(doc.store, client),
  }
}

function runsOf(documentText: Y.Text): CharRun[] {
  const runs: CharRun[] = []
  let offset = 0
  for (let item = documentText._start; item; item = item.right) {
    if (item.deleted || !item.countable) continue
    const { id, length } = item
    if (item.content instanceof Y.ContentString) {
      runs.push({ client: id.client, clock: id.clock, offset, length })
    }
    offset += length
  }
  return runs
}

function runCovering(runs: readonly CharRun[], offset: number): CharRun | null {
  const run = runs[firstIndex(runs, (run) => offset < run.offset + run.length)]
  return run && offset >= run.offset ? run : null
}
