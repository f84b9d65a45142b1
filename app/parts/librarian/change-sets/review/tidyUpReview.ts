import { type ActGroup, groupActions, selectableActionIds } from '@fendles/core/librarian/actCounts'
import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { numberWording } from '@fendles/core/wording/count'
import { type Applying, applyingLabel } from '../applyOutcome'

/** What moves comes first, and what is only written down comes last. */
const RANKS: Record<string, number> = {
  move_item: 0,
  set_item_categories: 0,
  reparent_category: 0,
  merge_categories: 1,
  merge_items: 1,
  write_category_description: 3,
}
const OTHERS = 2

export function tidyUpGroups(actions: readonly LibrarianAct[]): ActGroup<LibrarianAct>[] {
  const rankOf = ({ opType }: ActGroup) => RANKS[opType] ?? OTHERS
  return groupActions(actions).sort((a, b) => rankOf(a) - rankOf(b))
}

/** The acts that the person left out. Whatever else is open is taken. */
export type LeftOut = ReadonlySet<string>

export function takenIds(actions: readonly LibrarianAct[], leftOut: LeftOut): string[] {
  return selectableActionIds(actions).filter((id) => !leftOut.has(id))
}

/** Whether all of these are taken, only some, or none. */
export function tickOf(ids: readonly string[], leftOut: LeftOut): boolean | 'some' {
  const taken = ids.filter((id) => !leftOut.has(id)).length
  return taken === ids.length || (taken > 0 && 'some')
}

/** Takes all of them, unless they are taken already: then none. */
export function toggled(ids: readonly string[], leftOut: LeftOut): LeftOut {
  const others = [...leftOut].filter((id) => !ids.includes(id))
  return new Set(tickOf(ids, leftOut) === true ? [...others, ...ids] : others)
}

type Footer = { applying: Applying | null; taken: number; open: number }

/** The button that applies what is taken. */
export function tidyUpFooterState({ applying, taken, open }: Footer) {
  if (applying) return { label: applyingLabel(applying), enabled: false }
  if (taken === 0) return { label: 'Nothing selected', enabled: false }
  const count = numberWording(taken)
  return { label: taken === open ? `Apply ${count}` : `Apply ${count} selected`, enabled: true }
}
