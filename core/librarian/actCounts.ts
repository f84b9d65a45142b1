import { at } from '../values/at'
import { groupBy } from '../values/groupBy'
import type { LibrarianAct } from '../wire/librarian'
import { count, numberWording } from '../wording/count'
import { SEPARATOR } from '../wording/typography'
import { actNoun } from './describeAct'

type Act = Pick<LibrarianAct, 'id' | 'opType' | 'status'>

export type ActGroup<One extends Act = Act> = {
  /** Empty if all acts are in one group without a heading. */
  opType: string
  label: string
  actions: readonly One[]
  selectableIds: string[]
}

/** A short list is easier to read without groups. */
const MAX_UNGROUPED_ACTS = 6

export function groupActions<One extends Act>(actions: readonly One[]): ActGroup<One>[] {
  const alike = groupByNoun(actions)
  if (actions.length <= MAX_UNGROUPED_ACTS || alike.length < 2) {
    return [{ opType: '', label: '', actions, selectableIds: selectableActionIds(actions) }]
  }
  return alike.map((group) => {
    const { opType } = at(group, 0)
    const selectableIds = selectableActionIds(group)
    const label = groupCountLabel(opType, selectableIds.length, group.length)
    return { opType, label, actions: group, selectableIds }
  })
}

function groupCountLabel(opType: string, selectable: number, total: number): string {
  const noun = actNoun(opType, total)
  if (selectable === 0) return `${total} ${noun} decided`
  return selectable === total ? `${total} ${noun}` : `${selectable} of ${total} ${noun}`
}

export function selectableActionIds(actions: readonly Act[]): string[] {
  return actions.filter(({ status }) => status === 'proposed').map(({ id }) => id)
}

export function reviewCountLine(actions: readonly Act[]): string {
  if (actions.length === 0) return 'No changes.'
  const open = actions.filter(({ status }) => status === 'proposed')
  const applied = actions.filter(({ status }) => status === 'applied').length
  return [
    open.length === 0 ? 'Nothing left to decide' : count(open.length, 'change'),
    applied > 0 && `${numberWording(applied)} already applied`,
    opBreakdown(open),
  ]
    .filter(Boolean)
    .join(SEPARATOR)
}

/** "2 moves, 1 new fendle". Empty if all acts are of the same type, because each row already names it. */
function opBreakdown(open: readonly Act[]): string {
  const alike = groupByNoun(open)
  if (alike.length < 2) return ''
  return alike
    .map((group) => `${numberWording(group.length)} ${actNoun(at(group, 0).opType, group.length)}`)
    .join(', ')
}

/** Some types of acts have the same name for people, such as "new fendle". */
function groupByNoun<One extends Act>(actions: readonly One[]): One[][] {
  return [...groupBy(actions, ({ opType }) => actNoun(opType, 1)).values()]
}
