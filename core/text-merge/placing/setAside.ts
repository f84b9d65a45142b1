import type { Change } from '../changes/changeList'
import { textBetween } from '../changes/cutText'
import type { MergeTexts } from '../mergeTexts'
import { DEFAULT_NOTICES, type Notices } from './notices'

type SetAside = {
  /** How many changes are kept beside the current text. */
  keptBoth: number
  /** How many removals were not made. */
  keptOther: number
  /** What the note says about them at its end; empty when there is nothing to say. */
  block: string
}

/** What becomes of changes that were not made: their whole lines are kept, removals only told. */
export function setAside(
  { base, wanted }: MergeTexts,
  held: readonly Change[],
  notices: Notices,
): SetAside {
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
  const keptBoth = stretches.length
  const texts = joinRanges(stretches, wanted).map(({ from, to }) => wanted.slice(from, to))
  const block = [
    ...(keptBoth > 0 ? [`> ${notices.both ?? DEFAULT_NOTICES.both}`, ...texts] : []),
    ...(keptOther > 0 ? [`> ${notices.other}`] : []),
  ]
  return { keptBoth, keptOther, block: block.join('\n\n') }
}

type Stretch = { from: number; to: number }

function wholeLinesAround(text: string, from: number, to: number): Stretch {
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
    if (last && /^(?:\r?\n)?$/.test(text.slice(last.to, stretch.from))) {
      last.to = Math.max(last.to, stretch.to)
    } else {
      joined.push({ ...stretch })
    }
  }
  return joined
}
