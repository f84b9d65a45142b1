import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import type { FendleContent } from './bodyItems'
import type { PageRow } from './fendleTable'
import type { WholeFendle } from './wholeFendle'

type Arranged = {
  whole: WholeFendle
  /** The rows that match the filters, sorted. */
  passing: readonly { id: string }[]
  /** Whether the person chose a sort order. If not, the latest completed tasks come first. */
  isSorted: boolean
  /** The notes whose full data has already been read. */
  cards: readonly RecentNote[]
}

/** Applies the sort order and filters. They need the whole fendle, because `content` has only the first entries. */
export function arrangeContent(
  content: FendleContent,
  { whole, passing, isSorted, cards }: Arranged,
): FendleContent {
  const inOrder = sortLike(passing)
  const openTasks = inOrder(whole.openTasks)
  const ids = new Set(passing.map(({ id }) => id))
  const places = inOrder(whole.places)
  return {
    ...content,
    notes: inOrder(cards),
    openTasks,
    openTaskCount: openTasks.length,
    doneTasks: isSorted
      ? inOrder(whole.doneTasks)
      : whole.doneTasks.filter(({ id }) => ids.has(id)),
    places,
    placeCount: places.length,
    hasOwnTaskOrder: isSorted,
  }
}

export function countMatching(
  whole: WholeFendle,
  filter: (rows: readonly PageRow[]) => readonly PageRow[],
): Pick<FendleContent, 'noteCount' | 'othersNoteCount' | 'openTaskCount' | 'placeCount'> {
  const openIds = new Set<string>(whole.openTasks.map(({ id }) => id))
  return {
    noteCount: filter(whole.rows.notes).length,
    // Filters hide other people's notes.
    othersNoteCount: 0,
    openTaskCount: filter(whole.rows.tasks).filter(({ id }) => openIds.has(id)).length,
    placeCount: filter(whole.rows.places).length,
  }
}

/** Returns a function that puts other lists in the order of `rows`, and removes entries that `rows` doesn't contain. */
function sortLike(rows: readonly { id: string }[]) {
  const indexes = new Map(rows.map(({ id }, index) => [id, index]))
  return <Row extends { id: string }>(others: readonly Row[]): Row[] =>
    others
      .flatMap((row) => {
        const index = indexes.get(row.id)
        return index === undefined ? [] : { row, index }
      })
      .sort((a, b) => a.index - b.index)
      .map(({ row }) => row)
}
