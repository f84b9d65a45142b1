import { anchorize, type BlockAnchor } from '../tasks/blockAnchor'

/** A sentence in a note, identified by line and position: "p2s0". */
type NoteAnchor = BlockAnchor & { anchorId: string }

const MAX_ANCHORS = 200

/** After these, and after initials, a full stop doesn't end the sentence. */
const ABBREVIATIONS =
  /(?:^|[^a-z.])(?:[a-z]|mr|mrs|ms|dr|prof|sr|jr|st|vs|etc|approx|no|fig|dept|est|min|hr|hrs)$/i
const MAX_ABBREVIATION_LENGTH = 'approx'.length

/** Punctuation with closing quotes and brackets, and the following white space. */
const SENTENCE_ENDS = /[.!?][.!?)\]"'’”]*\s*/g
const SENTENCE_START = /[A-Z\d"'‘“([]/

/** The sentences of a note with ids, so that a language model can refer to them. */
export function noteAnchors(text: string, max = MAX_ANCHORS): NoteAnchor[] {
  const anchors: NoteAnchor[] = []
  let lineStart = 0
  for (const [line, words] of text.split('\n').entries()) {
    const sentences = sentencesIn(words).filter(([from, to]) => from < to)
    for (const [sentence, [from, to]] of sentences.entries()) {
      if (anchors.length === max) return anchors
      const anchor = anchorize(text, lineStart + from, lineStart + to)
      anchors.push({ anchorId: `p${line}s${sentence}`, ...anchor })
    }
    lineStart += words.length + 1
  }
  return anchors
}

/** Start and end of each sentence in a line, without surrounding white space. */
function sentencesIn(line: string): [from: number, to: number][] {
  const starts = [0]
  for (const { 0: end, index } of line.matchAll(SENTENCE_ENDS)) {
    const next = index + end.length
    const before = line.slice(Math.max(0, index - MAX_ABBREVIATION_LENGTH - 1), index)
    const isAbbreviation = end.startsWith('.') && ABBREVIATIONS.test(before)
    if (!isAbbreviation && SENTENCE_START.test(line.charAt(next))) starts.push(next)
  }
  return starts.map((start, nth) => {
    const words = line.slice(start, starts[nth + 1])
    const from = start + words.length - words.trimStart().length
    return [from, Math.max(from, start + words.trimEnd().length)]
  })
}
