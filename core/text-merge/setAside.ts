/*
 * Cuts out of the wanted text the passages that held changes wrote. Changes that only took words
 * away are counted; the others are widened to full lines, and stretches that touch or overlap are
 * joined before the text is cut. The arguments stay unchanged.
 */
import type { Change } from './changeList'
import { textBetween } from './cutText'
import type { MergeTexts } from './mergeTexts'

type SetAside = { texts: string[]; keptBoth: number; keptOther: number }

/** What becomes of changes that were not made: their whole lines are kept, removals only counted. */
export function setAside({ base, wanted }: MergeTexts, held: readonly Change[]): SetAside {
  const stretches: Stretch[] = []
  let keptOther = 0
  for (const { f, t, put, at: offset } of held) {
    if (put.trim() === '' && textBetween(base, f, t).trim() !== '') {
      keptOther++
      continue
    }
    const lines = wholeLinesAround(wanted, offset, offset + put.length)
    if (wanted.slice(lines.from, lines.to).trim() !== '') stretches.push(lines)
  }
  const texts = joinRanges(stretches, wanted).map(({ from, to }) => wanted.slice(from, to))
  // keptBoth counts stretches before joining, so it can exceed the number of texts.
  return { texts, keptBoth: stretches.length, keptOther }
}

type Stretch = { from: number; to: number }

function wholeLinesAround(text: string, from: number, to: number): Stretch {
  // A put that ends in a line feed is searched from that feed, or the next line would come along:
  // in "a\nb\n", 0 to 2 gives "a", not "a\nb".
  const lastOffset = to > from && text[to - 1] === '\n' ? to - 1 : to
  const lineFeed = text.indexOf('\n', lastOffset)
  const end = lineFeed < 0 ? text.length : lineFeed
  return {
    from: from === 0 ? 0 : text.lastIndexOf('\n', from - 1) + 1,
    to: lineFeed > 0 && text[end - 1] === '\r' ? end - 1 : end,
  }
}

/** Neighbouring lines stay one text, so that a list is not pulled apart. */
function joinRanges(stretches: Stretch[], text: string): Stretch[] {
  const joined: Stretch[] = []
  for (const stretch of stretches.toSorted((a, b) => a.from - b.from)) {
    const last = joined.at(-1)
    // slice returns an empty string when its start lies past its end, so overlapping and repeated
    // stretches join too.
    if (last && /^(?:\r?\n)?$/.test(text.slice(last.to, stretch.from))) {
      last.to = Math.max(last.to, stretch.to)
    } else {
      joined.push({ ...stretch })
    }
  }
  return joined
}
