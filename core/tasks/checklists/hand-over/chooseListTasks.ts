import { personSet } from './handedValues'
import { type HandOverRow, isListLevel, isLive, isRevivable, type ListEntry } from './handOverRow'
import type { HandOverState } from './handOverState'
import { allFoldInto, isFoldCandidate, keepFirst } from './keepFirst'
import { type Choice, type TaskPromises, takeLeftBehind } from './takeLeftBehind'

/**
 * Finds the task of each checklist. Lists without a sure one wait until all others had
 * their turn.
 */
export function chooseListTasks(state: HandOverState) {
  const promises = promiseRows(state)
  const putOff: Choice[] = []
  for (const list of state.lists) {
    if (isLeftWithoutTask(state, list)) continue
    const choice = chooseRows(state, list, promises)
    const { chosen } = choice
    for (const row of chosen) state.claimed.add(row)
    if (chosen.every((row) => isFoldCandidate(row, list))) putOff.push(choice)
    else keepFirst(state, list, chosen)
  }
  for (const choice of putOff) takeLeftBehind(state, choice, promises)
}

/** Lines that stood there before without tasks, such as an import's, need no list task. */
function isLeftWithoutTask(state: HandOverState, { heading, lines }: ListEntry): boolean {
  return (
    heading === null &&
    lines.every(
      (entry) =>
        entry.key !== null &&
        state.storedLineKeys.has(entry.key) &&
        !state.lineMatches.has(entry) &&
        !state.leftToPerson.has(entry),
    )
  )
}

/** A list that just got a heading of the same name takes its old task along. */
function promiseRows(state: HandOverState): TaskPromises {
  const known = new Set(state.input.stored.lists.map(({ char }) => char))
  for (const row of state.input.rows) if (isListLevel(row) && isLive(row)) known.add(row.lineChar)
  const madeHeadings = state.lists.filter(
    ({ heading, listKey }) => heading !== null && !known.has(listKey),
  )
  const promises = new Map<HandOverRow, ListEntry>()
  const homeless = state.unclaimed(
    (row) => isListLevel(row) && isLive(row) && !row.folded && !state.homeOf(row),
  )
  for (const row of homeless) {
    const list = madeHeadings.find((made) => {
      if (made.name !== row.name) return false
      const parents = [...parentCounts(state, made).keys()]
      const others = parents.filter((parent) => parent !== row && isFoldCandidate(parent, made))
      const hadItsLines = parents.includes(row) || others.length > 0
      return hadItsLines && allFoldInto(row, others, made.name)
    })
    if (list) promises.set(row, list)
  }
  return promises
}

function chooseRows(state: HandOverState, list: ListEntry, promises: TaskPromises): Choice {
  const isFree = (row: HandOverRow) =>
    isListLevel(row) && !row.folded && (promises.get(row) ?? list) === list
  const free = state.unclaimed(isFree)
  const counts = parentCounts(state, list)
  const byMostLines = (a: HandOverRow, b: HandOverRow) =>
    (counts.get(b) ?? 0) - (counts.get(a) ?? 0)
  const candidates = candidatesOf(list, free).sort(byMostLines)
  const chosen = new Set(candidates.filter(isLive))

  const parents = [...counts.keys()].filter(
    (row) => free.includes(row) && (state.homeOf(row) ?? list) === list,
  )
  const [bestParent] = parents.filter((row) => isLive(row) || isRevivable(row)).sort(byMostLines)

  for (const row of parentsOfFolded(state, list)) if (free.includes(row)) chosen.add(row)
  const strays: HandOverRow[] = []
  for (const row of parents.filter(isLive)) {
    if (chosen.has(row)) continue
    if (row.anchor !== null && state.isLineGone(row)) strays.push(row)
    else chosen.add(row)
  }
  const settled = settleStrays(state, list, {
    chosen: [...chosen],
    strays: strays.sort(
      (a, b) => Number(hadHeadingOf(list, b)) - Number(hadHeadingOf(list, a)) || byMostLines(a, b),
    ),
    hasLines: (row) => counts.has(row),
  })

  const promised = free.filter((row) => promises.get(row) === list && !settled.includes(row))
  settled.push(...promised)
  if (settled.length === 0 && bestParent && isLive(bestParent)) settled.push(bestParent)
  return { list, chosen: settled, candidates, bestParent }
}

function candidatesOf(list: ListEntry, free: readonly HandOverRow[]): HandOverRow[] {
  if (!list.heading) {
    const keys = new Set(list.lines.map(({ key }) => key))
    return free.filter(
      ({ anchor, lineChar }) => anchor === null && lineChar !== null && keys.has(lineChar),
    )
  }
  const byKey = free.filter(({ lineChar }) => lineChar !== null && lineChar === list.listKey)
  return byKey.length > 0 ? byKey : free.filter(({ id }) => id === list.expectedTaskId)
}

type Contest = {
  chosen: HandOverRow[]
  strays: HandOverRow[]
  hasLines(row: HandOverRow): boolean
}

/**
 * Strays are anchored to a heading that is gone, while their lines are now in this list. One
 * on which the person set something takes the list over when its heading was moved or typed
 * again, or when the chosen rows have nothing to lose.
 */
function settleStrays(
  state: HandOverState,
  list: ListEntry,
  { chosen, strays, hasLines }: Contest,
): HandOverRow[] {
  const isPersonSet = (row: HandOverRow) => personSet(row, list.name, state.input.stored)
  const hasOwnTask = chosen.some(({ lineChar }) => lineChar !== null && lineChar === list.listKey)
  const isUnused = chosen.every((row) => !hasLines(row) && !isPersonSet(row))
  const winner = strays.find(
    (row) => isPersonSet(row) && (isUnused || (!hasOwnTask && hadHeadingOf(list, row))),
  )
  if (!winner) return chosen.length === 0 ? strays.slice(0, 1) : chosen

  for (const row of chosen) {
    state.claimed.add(row)
    if (isPersonSet(row)) state.standing.add(row)
    else state.remove({ why: 'second_row', id: row.id, into: winner.id, isTask: true })
  }
  return [winner]
}

/** Whether the row was anchored to the same heading. */
function hadHeadingOf({ heading }: ListEntry, { anchor }: HandOverRow): boolean {
  return heading !== null && heading.words === anchor?.anchorText
}

/** How many of the list's matched lines are under each task. */
function parentCounts(state: HandOverState, { lines }: ListEntry): Map<HandOverRow, number> {
  const counts = new Map<HandOverRow, number>()
  for (const entry of lines) {
    const parentId = state.lineMatches.get(entry)?.row.parentId
    const parent = parentId ? state.rowsById.get(parentId) : undefined
    if (parent) counts.set(parent, (counts.get(parent) ?? 0) + 1)
  }
  return counts
}

/** Tasks without a key whose lines all went into others, some of them into this list's. */
function parentsOfFolded(state: HandOverState, { lines }: ListEntry): HandOverRow[] {
  const matched = new Set(lines.map((entry) => state.lineMatches.get(entry)?.row.id))
  const wentIntoOther = (row: HandOverRow) => state.removalOf(row)?.why === 'second_row'
  return state.input.rows.filter(
    (parent) =>
      isListLevel(parent) &&
      isLive(parent) &&
      !parent.folded &&
      parent.lineChar === null &&
      state.liveSubtasksOf(parent).length > 0 &&
      state.liveSubtasksOf(parent).every(wentIntoOther) &&
      state.liveSubtasksOf(parent).some((row) => {
        const removal = state.removalOf(row)
        return removal?.why === 'second_row' && matched.has(removal.into)
      }),
  )
}
