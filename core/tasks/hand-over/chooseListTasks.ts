import { personSet } from './handedValues'
import { type HandOverRow, isListLevel, isLive, isRevivable, type ListEntry } from './handOverRow'
import type { HandOverState } from './handOverState'
import { allFoldInto, isFoldCandidate, keepFirst } from './keepFirst'
import { type Choice, homeOf, type TaskPromises, takeLeftBehind } from './takeLeftBehind'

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
  const storedLists = new Set(state.input.stored.lists.map(({ char }) => char))
  const madeHeadings = state.lists.filter(
    ({ heading, listKey }) => heading !== null && !storedLists.has(listKey),
  )
  const promises = new Map<HandOverRow, ListEntry>()
  const homeless = state.unclaimed(
    (row) => isListLevel(row) && isLive(row) && !row.folded && !homeOf(state, row),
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
  const candidates = candidatesOf(list, free)
  const chosen = new Set(candidates.filter(isLive))

  const counts = parentCounts(state, list)
  const parents = [...counts.keys()].filter(
    (row) => free.includes(row) && (homeOf(state, row) ?? list) === list,
  )
  const [bestParent] = parents
    .filter((row) => isLive(row) || isRevivable(row))
    .sort((a, b) => (counts.get(b) ?? 0) - (counts.get(a) ?? 0))

  for (const row of parentsOfFolded(state, list)) if (free.includes(row)) chosen.add(row)
  const strays = new Set<HandOverRow>()
  for (const row of parents.filter(isLive)) {
    if (chosen.has(row)) continue
    const isStray = row.anchor !== null && state.isLineGone(row)
    ;(isStray ? strays : chosen).add(row)
  }
  const settled = settleStrays(state, list, {
    chosen: [...chosen],
    strays: [...strays].sort((a, b) => (counts.get(b) ?? 0) - (counts.get(a) ?? 0)),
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

/**
 * Strays are anchored to a heading that is gone, while their lines are now in this list.
 * The first task, in text order, on which the person set something wins over the others.
 */
function settleStrays(
  state: HandOverState,
  list: ListEntry,
  { chosen, strays }: { chosen: HandOverRow[]; strays: HandOverRow[] },
): HandOverRow[] {
  const isPersonSet = (row: HandOverRow) => personSet(row, list.name, state.input.stored)
  const standing = strays.filter((row) => state.headingLineStands(row) && isPersonSet(row))
  const [winner] = [...chosen.filter(isPersonSet), ...standing].sort(
    (a, b) => state.placeOf(a) - state.placeOf(b),
  )
  if (!winner || standing.length === 0) {
    const [mostLines] = strays
    return chosen.length === 0 && mostLines ? [mostLines] : chosen
  }
  for (const row of standing) if (row !== winner) state.setAside.add(row)
  if (!standing.includes(winner)) return chosen

  for (const row of chosen) {
    state.claimed.add(row)
    if (isPersonSet(row)) state.setAside.add(row)
    else state.removals.push({ why: 'second_row', id: row.id, into: winner.id, isTask: true })
  }
  return [winner]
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
