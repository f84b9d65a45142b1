import { grid } from '../grid'
import { PROPOSAL_LINES, VERB_GAP } from '../rows/proposalRowLayout'

/** The bar of a list in selection mode: how many rows are selected, and what can be done to them. */
export const SELECTION_BAR = {
  paddingX: grid.margin,
  paddingTop: 12,
  lineGap: 12,
  countLineHeight: 14,
  verbLineHeight: PROPOSAL_LINES.verbLineHeight,
  verbGap: VERB_GAP,
  paddingBottom: 12,
  edgeWidth: 1,
}
export const SELECTION_EXIT_LABEL = 'Leave selection mode'

export type SelectionBarState =
  | { kind: 'hidden' }
  | {
      kind: 'visible'
      countLabel: string
      selectAllLabel: string
      selectAllAction: 'all' | 'none'
    }

export function selectionBarState(selection: {
  count: number
  allSelected: boolean
}): SelectionBarState {
  const countLabel = selectionCountLabel(selection.count)
  if (countLabel === null) return { kind: 'hidden' }
  const { allSelected } = selection
  return {
    kind: 'visible',
    countLabel,
    selectAllLabel: selectAllLabel(allSelected),
    selectAllAction: allSelected ? 'none' : 'all',
  }
}

export function selectionCountLabel(count: number): string | null {
  return Number.isInteger(count) && count >= 1 ? `${count} SELECTED` : null
}

export function selectAllLabel(allSelected: boolean): string {
  return allSelected ? 'Select none' : 'Select all'
}

export function selectionBarHeight(): number {
  const { edgeWidth, paddingTop, countLineHeight, lineGap, verbLineHeight, paddingBottom } =
    SELECTION_BAR
  return edgeWidth + paddingTop + countLineHeight + lineGap + verbLineHeight + paddingBottom
}

/** What removes rows for good is confirmed first; what can be undone runs at once. */
export function verbAsksFirst(verb: { destructive?: boolean; undo?: unknown }): boolean {
  return verb.destructive === true && !('undo' in verb)
}
