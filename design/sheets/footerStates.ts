import { count } from '@fendles/core/wording/count'

/** What a sheet's main button says, and whether there is something for it to do. */
type FooterState = { label: string; enabled: boolean }

/** The button that closes a filter sheet says how many things are left to see. */
export function footerButtonState(resultCount: number): FooterState {
  if (resultCount === 0) return { label: 'No items', enabled: false }
  return { label: `Show ${count(resultCount, 'item')}`, enabled: true }
}

export function createFendleFooterState(name: string): FooterState {
  return { label: 'Create fendle', enabled: name.trim() !== '' }
}

/** Parents by id; null stands for the top level. */
export function moveFendleFooterState(
  selected: string | null,
  current: string | null,
): FooterState {
  return { label: 'Move', enabled: selected !== current }
}
