import { chooseListTasks } from './chooseListTasks'
import type {
  HandOverRow,
  KeyChange,
  LineEntry,
  LineMatch,
  ListDecision,
  ListEntry,
  Removal,
} from './handOverRow'
import { type HandOverInput, startHandOver } from './handOverState'
import { foldSecondLines, matchLinesByKey, matchLinesByWords } from './matchLines'
import { removeGoneLines, rowsLeftStanding } from './removeGoneLines'

export type HandOver = {
  lists: {
    list: ListEntry
    /** Null: the list has no task yet. */
    task: ListDecision | null
    lines: { entry: LineEntry; match: LineMatch | null; leftToPerson: boolean }[]
  }[]
  removals: Removal[]
  keyChanges: KeyChange[]
  /** Their heading is gone, but tasks are still under them. */
  leftStanding: HandOverRow[]
  /** The person set something on them, so they stay though another task has their list. */
  setAside: HandOverRow[]
}

/**
 * Hands the tasks of a note's checklists over to the next version of its text. It only
 * decides: the caller writes.
 */
export function handOverChecklists(input: HandOverInput): HandOver {
  const state = startHandOver(input)
  matchLinesByKey(state)
  matchLinesByWords(state)
  foldSecondLines(state)
  chooseListTasks(state)
  removeGoneLines(state)
  return {
    lists: state.lists.map((list) => ({
      list,
      task: state.listTasks.get(list) ?? null,
      lines: list.lines.map((entry) => ({
        entry,
        match: state.lineMatches.get(entry) ?? null,
        leftToPerson: state.leftToPerson.has(entry),
      })),
    })),
    removals: state.removals,
    keyChanges: state.keyChanges,
    leftStanding: rowsLeftStanding(state),
    setAside: [...state.setAside],
  }
}
