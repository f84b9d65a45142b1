import { ROW_HEIGHTS } from '../rows/denseRowLayout'

export const OVERFLOW_ROW_HEIGHT = ROW_HEIGHTS.single

export function overflowMenuContentHeight(rowCount: number): number {
  if (!Number.isInteger(rowCount) || rowCount < 1)
    throw new Error(`overflowMenuContentHeight: rowCount must be an integer ≥ 1, got ${rowCount}`)
  return OVERFLOW_ROW_HEIGHT * rowCount
}
