import { type ActGroup, groupActions } from '@fendles/core/librarian/actCounts'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { numberWording } from '@fendles/core/wording/count'
import { type Applying, applyingLabel } from '../applyOutcome'

/** The order of the groups: moved notes and fendles first, then merged ones. Descriptions come last. */
const RANKS: Record<string, number> = {
  move_item: 0,
  set_item_categories: 0,
  reparent_category: 0,
  merge_categories: 1,
  merge_items: 1,
  write_category_description: 3,
}
const DEFAULT_RANK = 2

export function tidyUpGroups(actions: readonly LibrarianAct[]): ActGroup<LibrarianAct>[] {
  const rankOf = ({ opType }: ActGroup) => RANKS[opType] ?? DEFAULT_RANK
  return groupActions(actions).sort((a, b) => rankOf(a) - rankOf(b))
}

/** The ids of deselected acts. All other open acts are selected. */
export type Deselected = ReadonlySet<string>

export function selectedActs(
  actions: readonly LibrarianAct[],
  leftOut: Deselected,
): LibrarianAct[] {
  return actions.filter(({ id, status }) => status === 'proposed' && !leftOut.has(id))
}

export function selectionOf(ids: readonly string[], leftOut: Deselected): boolean | 'some' {
  const taken = ids.filter((id) => !leftOut.has(id)).length
  return taken === ids.length || (taken > 0 && 'some')
}

/** Selects all of these acts, or deselects them if all are selected. */
export function toggleAll(ids: readonly string[], leftOut: Deselected): Deselected {
  const others = [...leftOut].filter((id) => !ids.includes(id))
  return new Set(selectionOf(ids, leftOut) === true ? [...others, ...ids] : others)
}

type Footer = { applying: Applying | null; chosenCount: number; open: number }

export function tidyUpFooterState({ applying, chosenCount, open }: Footer) {
  if (applying) return { label: applyingLabel(applying), enabled: false }
  if (chosenCount === 0) return { label: 'Nothing selected', enabled: false }
  const count = numberWording(chosenCount)
  return {
    label: chosenCount === open ? `Apply ${count}` : `Apply ${count} selected`,
    enabled: true,
  }
}
