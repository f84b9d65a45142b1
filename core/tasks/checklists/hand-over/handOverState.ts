import { groupBy } from '../../../values/groupBy'
import { handOverFrom, holdOf } from './handedValues'
import {
  type HandOverRow,
  isListLevel,
  isLive,
  type KeyChange,
  type LineEntry,
  type LineMatch,
  type ListDecision,
  type ListEntry,
  type Removal,
} from './handOverRow'
import { type NoteVersions, readNewText } from './newText'

export type HandOverInput = NoteVersions & {
  rows: readonly HandOverRow[]
  /** Looks only at these lines when matching by words. */
  onlyLines?: ReadonlySet<string>
  /** Rows that leave the note by another way. */
  leaving?: ReadonlySet<string>
  /** Rows that stay even when their lines are gone. */
  settled?: ReadonlySet<string>
}

/** The decisions made so far, and what every pass asks of the new text and the rows. */
export type HandOverState = ReturnType<typeof startHandOver>

export function startHandOver(input: HandOverInput) {
  const { stored, rows } = input
  const text = readNewText(input)
  const subtasks = groupBy(rows, ({ parentId }) => parentId)
  const lineRows = rows.filter((row) => !isListLevel(row))
  const rowsByKey = groupBy(lineRows, text.currentKey)
  const rowsByWords = groupBy(lineRows, ({ anchor }) => anchor?.anchorText ?? null)

  const claimed = new Set<HandOverRow>()
  const lineMatches = new Map<LineEntry, LineMatch>()
  const removals = new Map<string, Removal>()
  const keyChanges: KeyChange[] = []
  const isUnclaimed = (row: HandOverRow) => !claimed.has(row)

  return {
    input,
    ...text,
    rowsById: new Map(rows.map((row) => [row.id, row])),
    storedLineKeys: new Set(stored.lines.map(({ char }) => char)),
    claimed,
    lineMatches,
    leftToPerson: new Set<LineEntry>(),
    /** Their boxes now stand before the words of other lines. */
    displaced: new Set<HandOverRow>(),
    listTasks: new Map<ListEntry, ListDecision>(),
    removals,
    keyChanges,
    /** Chosen for a list that kept another row, and not folded into that one. */
    extra: new Set<HandOverRow>(),
    /** They stay with their lines, though the lists of those have other tasks. */
    standing: new Set<HandOverRow>(),

    unclaimed: (test: (row: HandOverRow) => boolean) =>
      rows.filter((row) => isUnclaimed(row) && test(row)),
    unclaimedOfKey: (key: string) => (rowsByKey.get(key) ?? []).filter(isUnclaimed),
    unclaimedOfWords: (words: string) => (rowsByWords.get(words) ?? []).filter(isUnclaimed),
    liveSubtasksOf: ({ id }: HandOverRow) =>
      (subtasks.get(id) ?? []).filter((row) => isLive(row) && !row.folded),

    remove: (removal: Removal) => removals.set(removal.id, removal),
    removalOf: ({ id }: HandOverRow) => removals.get(id),
    changeKey({ id, lineChar }: HandOverRow, key: string | null) {
      if (key !== null && key !== lineChar) keyChanges.push({ id, lineChar: key })
    },

    /** Folds the second rows into the kept one, except those that say something else. */
    foldInto(kept: HandOverRow, seconds: readonly HandOverRow[], listName: string) {
      const hold = holdOf(kept, listName)
      for (const second of seconds) {
        const handOver = handOverFrom(hold, second, listName)
        if (!handOver) continue
        Object.assign(hold, handOver)
        removals.set(second.id, {
          why: 'second_row',
          id: second.id,
          into: kept.id,
          isTask: isListLevel(second),
          ...(Object.keys(handOver).length > 0 && { handOver }),
        })
      }
    },
  }
}
