import { anchorize, type BlockAnchor } from '../tasks/blockAnchor'

/** A sentence in a note. "p2s0" is the id of the first sentence in the third line. */
type NoteAnchor = BlockAnchor & { anchorId: string }

const MAX_ANCHORS = 200

/** A full stop after one of these abbreviations, or after an initial, doesn't end the sentence. */
const ABBREVIATIONS =
  /(?:^|[^a-z.])(?:[a-z]|mr|mrs|ms|dr|prof|sr|jr|st|vs|etc|approx|no|fig|dept|est|min|hr|hrs)$/i
const MAX_ABBREVIATION_LENGTH = 'approx'.length

/** Punctuation with closing quotes and brackets, and the following white space. */
const SENTENCE_ENDS = /[.!?][.!?)\]"'’”]*\s*/g
const SENTENCE_START = /[\p{Lu}\d"'‘“([]/u

/** A link, a picture or an address. Punctuation in it doesn't end a sentence. The limit keeps long lines fast. */
const LINK = /!?\[(?:[^\]\\]|\\.){0,500}\]\((?:[^\s()]|\([^\s()]*\))*\)|https?:\/\/\S*[^\s.!?]/g

/** The sentences of a note with ids, so that a language model can refer to them. */
export function noteAnchors(text: string, max = MAX_ANCHORS): NoteAnchor[] {
  const anchors: NoteAnchor[] = []
  let lineStart = 0
  for (const [lineIndex, line] of text.split('\n').entries()) {
    const sentences = sentencesIn(line).filter(([from, to]) => from < to)
    for (const [index, [from, to]] of sentences.entries()) {
      if (anchors.length === max) return anchors
      const anchor = anchorize(text, lineStart + from, lineStart + to)
      anchors.push({ anchorId: `p${lineIndex}s${index}`, ...anchor })
    }
    lineStart += line.length + 1
  }
  return anchors
}

function sentencesIn(line: string): [from: number, to: number][] {
  const starts = [0]
  const text = line.replace(LINK, (link) => link.replace(/[.!?]/g, '_'))
  for (const { 0: punctuation, index } of text.matchAll(SENTENCE_ENDS)) {
    const next = index + punctuation.length
    const before = line.slice(Math.max(0, index - MAX_ABBREVIATION_LENGTH - 1), index)
    const isAbbreviation = punctuation.startsWith('.') && ABBREVIATIONS.test(before)
    if (!isAbbreviation && SENTENCE_START.test(line.charAt(next))) starts.push(next)
  }
  return starts.map((start, nth) => {
    const sentence = line.slice(start, starts[nth + 1])
    const from = start + sentence.length - sentence.trimStart().length
    return [from, Math.max(from, start + sentence.trimEnd().length)]
  })
}
