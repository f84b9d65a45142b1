import type { TextEdit } from './textEdits'

export type TextStretch = readonly [start: number, end: number]

/**
 * Trims edits so that they never delete text that somebody typed on a device (`typedStretches`). Both lists must be
 * sorted and free of overlaps.
 */
export function protectDeviceText(
  edits: readonly TextEdit[],
  typedStretches: readonly TextStretch[],
): TextEdit[] {
  let next = 0
  return edits.flatMap((edit) => {
    const keptStretches: TextStretch[] = []
    while ((typedStretches[next]?.[1] ?? Number.POSITIVE_INFINITY) <= edit.from) next++
    for (let i = next; i < typedStretches.length; i++) {
      const stretch = typedStretches[i]
      if (!stretch || stretch[0] >= edit.to) break
      if (stretch[0] < stretch[1]) keptStretches.push(stretch)
    }
    if (keptStretches.length === 0) return [edit]

    const parts = edit.insert === '' ? [] : [{ ...edit, to: edit.from }]
    let position = edit.from
    for (const [start, end] of [...keptStretches, [edit.to, edit.to] as const]) {
      if (start > position) parts.push({ from: position, to: start, insert: '' })
      position = end
    }
    return parts
  })
}
