import { count } from '@fendles/core/wording/count'

type FooterState = { label: string; enabled: boolean }

/** The button of a filter sheet shows how many items match. */
export function footerButtonState(resultCount: number): FooterState {
  if (resultCount === 0) return { label: 'No items', enabled: false }
  return { label: `Show ${count(resultCount, 'item')}`, enabled: true }
}

export function createFendleFooterState(name: string): FooterState {
  return { label: 'Create fendle', enabled: name.trim() !== '' }
}

/** `selected` and `current` are the ids of parent fendles. Null means the top level. */
export function moveFendleFooterState(
  selected: string | null,
  current: string | null,
): FooterState {
  return { label: 'Move', enabled: selected !== current }
}
