import { intAt } from '../values/at'
import { protectDeviceText, type TextStretch } from './deviceText'
import { diffLines, lineStarts, splitKeepingBreaks } from './diff/runDiff'
import { refineEdits } from './diffToEdits'
import { applyTextEdits, type TextEdit } from './textEdits'
import { wellFormed } from './wellFormed'

/**
 * Merges without a known base. Never deletes words written on a person's device (`deviceStretches`): if new text would
 * replace them, both lines are kept.
 */
export function planWithoutBase(
  current: string,
  wantedText: string,
  deviceStretches: readonly TextStretch[],
): { edits: TextEdit[]; result: string } {
  const lineBreak = /\r?\n/.exec(current)?.[0] ?? '\n'
  const oldLines = splitKeepingBreaks(current)
  const newLines = splitKeepingBreaks(wellFormed(wantedText).replace(/\r\n|\r|\n/g, lineBreak))
  const starts = lineStarts(oldLines, current.length)
  const edits = diffLines(oldLines, newLines).flatMap(({ aFrom, aTo, bFrom, bTo }) => {
    const from = intAt(starts, aFrom)
    const to = intAt(starts, aTo)
    const insert = newLines.slice(bFrom, bTo).join('')
    const refined = refineEdits(current, [{ from, to, insert }])
    const allowed = protectDeviceText(refined, deviceStretches)
    const isClear =
      removedBy(allowed) === removedBy(refined) || refined.every((edit) => edit.insert === '')
    if (isClear) return allowed
    const isLast = !current.slice(from, to).endsWith('\n')
    const line = insert.replace(/\r?\n$/, '')
    return [{ from: to, to, insert: isLast ? lineBreak + line : line + lineBreak }]
  })
  return { edits, result: applyTextEdits(current, edits) }
}

function removedBy(edits: readonly TextEdit[]): number {
  return edits.reduce((sum, { from, to }) => sum + to - from, 0)
}
