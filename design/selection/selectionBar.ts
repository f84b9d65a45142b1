export const SELECTION_EXIT_LABEL = 'Leave selection mode'

type SelectionBarState =
  | { kind: 'hidden' }
  | {
      kind: 'visible'
      countLabel: string
      selectAllLabel: string
      selectAllAction: 'all' | 'none'
    }

/** The texts of a toolbar for selected rows. Only the gallery shows it yet. */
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

function selectionCountLabel(count: number): string | null {
  return Number.isInteger(count) && count >= 1 ? `${count} SELECTED` : null
}

function selectAllLabel(allSelected: boolean): string {
  return allSelected ? 'Select none' : 'Select all'
}
