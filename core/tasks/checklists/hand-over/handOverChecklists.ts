import { chooseListTasks } from './chooseListTasks'
import type {
  KeyChange,
  LineEntry,
  LineMatch,
  ListDecision,
  ListEntry,
  Removal,
} from './handOverRow'
import { type HandOverInput, startHandOver } from './handOverState'
import { foldSecondLines, matchLinesByKey, matchLinesByWords } from './matchLines'
import { removeGoneLines } from './removeGoneLines'

export type HandOver = {
  lists: {
    list: ListEntry
    /** Null: the list has no task yet. */
    task: ListDecision | null
    lines: HandedLine[]
  }[]
  removals: Removal[]
  keyChanges: KeyChange[]
}

export type HandedLine = {
  entry: LineEntry
  /** Null: a new line, or one that stood there without a task, such as an import's. */
  match: LineMatch | null
  leftToPerson: boolean
  /** Its task stays under the one it has, not under the list's. */
  staysUnderItsTask: boolean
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
  const standing = new Set<unknown>([...state.standing].map(({ id }) => id))
  return {
    lists: state.lists.map((list) => ({
      list,
      task: state.listTasks.get(list) ?? null,
      lines: list.lines.map((entry) => ({
        entry,
        match: state.lineMatches.get(entry) ?? null,
        leftToPerson: state.leftToPerson.has(entry),
        staysUnderItsTask: standing.has(state.lineMatches.get(entry)?.row.parentId),
      })),
    })),
    removals: [...state.removals.values()],
    keyChanges: state.keyChanges,
  }
}
