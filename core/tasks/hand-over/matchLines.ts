import { type HandOverRow, isHeld, isLive, isRevivable, type LineEntry } from './handOverRow'
import type { HandOverState } from './handOverState'

/** Lines that still start with a character that a row knows keep that row. */
export function matchLinesByKey(state: HandOverState) {
  for (const entry of state.lines) {
    if (entry.key === null) continue
    const rows = state.unclaimed(
      (row) => row.parentId !== null && state.currentKey(row) === entry.key,
    )
    settleLine(state, entry, rows, 'key')
  }
}

/** The other lines take the nearest row that was made from the same words. */
export function matchLinesByWords(state: HandOverState) {
  const { onlyLines } = state.input
  for (const entry of state.lines) {
    if (state.lineMatches.has(entry) || state.leftToPerson.has(entry)) continue
    if (onlyLines && (entry.key === null || !onlyLines.has(entry.key))) continue
    const rows = state
      .unclaimed((row) => row.parentId !== null && row.anchor?.anchorText === entry.line.words)
      .sort((a, b) => distance(a, entry) - distance(b, entry))
    settleLine(state, entry, rows, 'words')
  }
}

/** Two devices can each have made a task for one line: the second goes into the first. */
export function foldSecondLines(state: HandOverState) {
  for (const [{ line }, { row }] of state.lineMatches) {
    const seconds = state.unclaimed(
      (second) =>
        isLive(second) &&
        second.parentId !== null &&
        second.lineChar === null &&
        second.anchor?.anchorText === line.words,
    )
    state.foldInto(row, seconds, line.words)
    for (const second of seconds) if (state.removalOf(second)) state.claimed.add(second)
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
  if (entry.key !== null && entry.key !== claimed.lineChar) {
    state.keyChanges.push({ id: claimed.id, lineChar: entry.key })
  }
}

function distance({ anchor }: HandOverRow, { line }: LineEntry): number {
  return Math.abs((anchor?.anchorStart ?? 0) - line.wordsStart)
}
