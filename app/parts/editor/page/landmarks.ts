import { type EditorState, StateField, type Text, type Transaction } from '@codemirror/state'

/** A line that affects how other lines are read: a fence around code, or the line below a table's header. */
type Landmark = { at: number } & (Fence | { kind: 'table' })

/** `marker` is "```", for example. Only a bare fence, without a language, can end code. */
type Fence = { kind: 'fence'; marker: string; isBare: boolean }

const FENCE = /^[ \t>]*(?:(?:[-+*]|\d{1,9}[.)])[ \t]+)*(`{3,}(?=[^`]*$)|~{3,})[ \t]*(\S?)/
const UNDER_TABLE_HEADER = /^[ \t]*(?=\S)\|?[ \t]*:?-+:?[ \t]*(?:\|[ \t]*:?-+:?[ \t]*)*\|?[ \t]*$/

/**
 * The landmarks of the whole note. They show whether a line is inside code, for example, so the
 * editor only has to parse the visible text.
 */
export const landmarks = StateField.define<readonly Landmark[]>({
  create: ({ doc }) => landmarksIn(doc, 0, doc.length),
  update: (before, transaction) => (transaction.docChanged ? updated(before, transaction) : before),
})

function updated(before: readonly Landmark[], { changes, startState, newDoc }: Transaction) {
  let marks: readonly Landmark[] = before
  const added: Landmark[] = []
  changes.iterChangedRanges((fromA, toA, fromB, toB) => {
    const first = startState.doc.lineAt(fromA).from
    const last = startState.doc.lineAt(toA).to
    marks = marks.filter(({ at }) => at < first || at > last)
    added.push(...landmarksIn(newDoc, newDoc.lineAt(fromB).from, newDoc.lineAt(toB).to))
  })
  if (marks.length === 0 && added.length === 0) return marks
  const moved = marks.map((mark) => ({ ...mark, at: changes.mapPos(mark.at, 1) }))
  const all = [...moved, ...added].sort((a, b) => a.at - b.at)
  return all.filter(({ at }, index) => at !== all[index - 1]?.at)
}

function landmarksIn(text: Text, from: number, to: number): Landmark[] {
  const found: Landmark[] = []
  const lines = text.iterLines(text.lineAt(from).number, text.lineAt(to).number + 1)
  let at = text.lineAt(from).from
  for (const line of lines) {
    if (line.includes('```') || line.includes('~~~')) {
      const [fence, marker, info] = FENCE.exec(line) ?? []
      if (fence && marker) found.push({ at, kind: 'fence', marker, isBare: info === '' })
    } else if (line.includes('|') && UNDER_TABLE_HEADER.test(line)) {
      found.push({ at, kind: 'table' })
    }
    at += line.length + 1
  }
  return found
}

/** Code between two fences. Without the second one, it continues to the end of the note. */
export type FencedCode = { open: number; close: number | null; marker: string }

/** The code that contains the line. The lines with the fences belong to the code too. */
export function codeAround(state: EditorState, lineStart: number): FencedCode | null {
  let open: (Landmark & { kind: 'fence' }) | null = null
  for (const mark of state.field(landmarks)) {
    if (!open && mark.at > lineStart) return null
    if (mark.kind !== 'fence') continue
    if (!open) open = mark
    else if (mark.isBare && mark.marker.startsWith(open.marker)) {
      if (lineStart <= mark.at) return { open: open.at, close: mark.at, marker: open.marker }
      open = null
    }
  }
  return open && { open: open.at, close: null, marker: open.marker }
}

/** The start of the code block that contains the line. Null outside code and on the fence that opens it. */
export function fenceAround(state: EditorState, lineStart: number): number | null {
  const code = codeAround(state, lineStart)
  return code && code.open < lineStart ? code.open : null
}
