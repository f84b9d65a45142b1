import { type HandOverRow, isHeld, isLive, isRevivable, type LineEntry } from './handOverRow'
import type { HandOverState } from './handOverState'

/** Lines that still start with a character that a row knows keep that row. */
export function matchLinesByKey(state: HandOverState) {
  for (const entry of state.lines) {
    if (entry.key === null) continue
    const rows = state.unclaimedOfKey(entry.key)
    const ownRows = rows.filter((row) => !state.isLineGone(row))
    const joined = joinedRow(state, entry, ownRows)
    if (joined) {
      for (const row of ownRows) state.displaced.add(row)
      settleLine(state, entry, [joined], 'words')
      continue
    }
    const sureFirst = nearestFirst(rows, entry).sort(
      (a, b) => Number(!a.lineChar) - Number(!b.lineChar),
    )
    settleLine(state, entry, sureFirst, 'key')
  }
}

/**
 * The row of a line that was joined to an emptied one above: the words are its own, the box
 * is that of the other.
 */
function joinedRow(
  state: HandOverState,
  entry: LineEntry,
  rowsOfBox: readonly HandOverRow[],
): HandOverRow | undefined {
  const { words } = entry.line
  const hasOwnWords = rowsOfBox.some(({ anchor }) => anchor?.anchorText === words)
  if (rowsOfBox.length === 0 || hasOwnWords) return undefined
  return nearestFirst(state.unclaimedOfWords(words), entry).find(
    (row) => isLive(row) && state.isLineGone(row),
  )
}

/** The other lines take the nearest row that was made from the same words. */
export function matchLinesByWords(state: HandOverState) {
  const { onlyLines } = state.input
  for (const entry of state.lines) {
    if (state.lineMatches.has(entry) || state.leftToPerson.has(entry)) continue
    if (onlyLines && (entry.key === null || !onlyLines.has(entry.key))) continue
    const rows = nearestFirst(state.unclaimedOfWords(entry.line.words), entry)
    settleLine(state, entry, rows, 'words')
  }
}

/**
 * Two devices can each have made a task for one line: the second goes into the first. One that
 * says something else stays, and goes with the line.
 */
export function foldSecondLines(state: HandOverState) {
  for (const [{ line, key }, { row }] of state.lineMatches) {
    const ofKey = key === null ? [] : state.unclaimedOfKey(key)
    const ofWords = state.unclaimedOfWords(line.words).filter(({ lineChar }) => lineChar === null)
    const seconds = [...new Set([...ofKey, ...ofWords])].filter(
      (second) => isLive(second) && !state.displaced.has(second),
    )
    state.foldInto(row, seconds, line.words)
    for (const second of seconds) {
      state.claimed.add(second)
      if (!state.removalOf(second)) state.changeKey(second, key)
    }
  }
}

function settleLine(
  state: HandOverState,
  entry: LineEntry,
  rows: readonly HandOverRow[],
  how: 'key' | 'words',
) {
  const live = rows.find(isLive)
  const row = live ?? rows.find(isRevivable)
  const claimed = row ?? rows.find(isHeld)
  if (!claimed) return
  state.claimed.add(claimed)
  if (row) state.lineMatches.set(entry, { row, how: live ? how : 'revive' })
  else state.leftToPerson.add(entry)
  state.changeKey(claimed, entry.key)
}

function nearestFirst(rows: readonly HandOverRow[], { line }: LineEntry): HandOverRow[] {
  const distance = ({ anchor }: HandOverRow) =>
    Math.abs((anchor?.anchorStart ?? 0) - line.wordsStart)
  return [...rows].sort((a, b) => distance(a) - distance(b))
}
