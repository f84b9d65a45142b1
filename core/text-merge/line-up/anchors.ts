import { at, intAt } from '../../values/at'
import { commonPrefix, commonSuffix } from '../diff/commonEnds'
import { diffLines, lineStarts, splitKeepingBreaks } from '../diff/runDiff'
import { diffToEdits } from '../diffToEdits'

/**
 * A range of a note's canonical text, which is the note as our Markdown writer writes it, and the corresponding range of
 * the stored text.
 */
export type Stretch = { cFrom: number; cTo: number; sFrom: number; sTo: number }

/** The canonical text from `c` equals the stored text from `s` for `len` code units. */
export type Anchor = { c: number; s: number; len: number }

/** Finds the parts of a stretch that are equal in both texts. */
export function anchorsIn(
  canonical: string,
  stored: string,
  { cFrom, cTo, sFrom, sTo }: Stretch,
): Anchor[] {
  const cLines = splitKeepingBreaks(canonical.slice(cFrom, cTo))
  const sLines = splitKeepingBreaks(stored.slice(sFrom, sTo))
  const cStarts = lineStarts(cLines, cTo - cFrom)
  const sStarts = lineStarts(sLines, sTo - sFrom)
  const anchors: Anchor[] = []
  const add = (anchor: Anchor) => {
    const last = anchors.at(-1)
    if (anchor.len === 0) return
    if (last && last.c + last.len === anchor.c && last.s + last.len === anchor.s) {
      last.len += anchor.len
    } else {
      anchors.push({ ...anchor })
    }
  }
  const cAt = (line: number) => cFrom + intAt(cStarts, line)
  const sAt = (line: number) => sFrom + intAt(sStarts, line)
  const alignLines = (cLine: number, cEnd: number, sLine: number, sEnd: number) => {
    const c = { text: cLines.slice(cLine, cEnd).join(''), position: cAt(cLine) }
    const s = { text: sLines.slice(sLine, sEnd).join(''), position: sAt(sLine) }
    alignChars(c, s).forEach(add)
  }

  let cLine = 0
  let sLine = 0
  const matchUpTo = (cEnd: number) => {
    for (; cLine < cEnd; cLine++, sLine++) {
      add({ c: cAt(cLine), s: sAt(sLine), len: at(cLines, cLine).length })
    }
  }
  for (const { aFrom, aTo, bFrom, bTo } of diffLines(cLines, sLines)) {
    matchUpTo(aFrom)
    if (aTo - aFrom === bTo - bFrom) {
      for (let i = 0; i < aTo - aFrom; i++) {
        alignLines(aFrom + i, aFrom + i + 1, bFrom + i, bFrom + i + 1)
      }
    } else {
      alignLines(aFrom, aTo, bFrom, bTo)
    }
    cLine = aTo
    sLine = bTo
  }
  matchUpTo(cLines.length)
  return anchors
}

type Part = { text: string; position: number }

function alignChars(canonical: Part, stored: Part): Anchor[] {
  const [c, s] = [canonical.text, stored.text]
  const start = commonPrefix(c, s)
  const end = commonSuffix(c, s, Math.min(c.length, s.length) - start)
  const cMiddle = c.slice(start, c.length - end)
  const sMiddle = s.slice(start, s.length - end)
  const anchors: Anchor[] = [{ c: canonical.position, s: stored.position, len: start }]
  if (cMiddle !== '' && sMiddle !== '') {
    let from = 0
    let shift = stored.position - canonical.position
    const addUpTo = (to: number) => {
      const position = canonical.position + start + from
      anchors.push({ c: position, s: position + shift, len: to - from })
    }
    for (const edit of diffToEdits(cMiddle, sMiddle, { join: false })) {
      addUpTo(edit.from)
      shift += edit.insert.length - (edit.to - edit.from)
      from = edit.to
    }
    addUpTo(cMiddle.length)
  }
  anchors.push({
    c: canonical.position + c.length - end,
    s: stored.position + s.length - end,
    len: end,
  })
  return anchors
}

/** Maps a canonical offset to the stored text. Null if no anchor contains or touches the offset. */
export function throughAnchors(
  anchors: readonly Anchor[],
  offset: number,
  side: 'left' | 'right',
): number | null {
  const containing = anchors.find(({ c, len }) => c < offset && offset < c + len)
  if (containing) return containing.s + offset - containing.c
  const ending = anchors.findLast(({ c, len }) => c + len === offset)
  const starting = anchors.find(({ c }) => c === offset)
  const afterEnding = ending && ending.s + ending.len
  const offsets = side === 'left' ? [afterEnding, starting?.s] : [starting?.s, afterEnding]
  return offsets[0] ?? offsets[1] ?? null
}
