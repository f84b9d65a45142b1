import type { RecentNote } from '@fendles/client/reads/recentNotes'
import type { FendleContent } from './bodyItems'
import type { PageRow } from './fendleTable'
import type { WholeFendle } from './wholeFendle'

type Arranged = {
  whole: WholeFendle
  /** What passes the filters, in its order. */
  passing: readonly { id: string }[]
  /** The person chose the order: otherwise the tasks done last stay first. */
  isSorted: boolean
  /** Those notes whose cards are read. */
  cards: readonly RecentNote[]
}

/** What the page shows in place of `content` once the person has sorted or filtered it. */
export function arrangeContent(
  content: FendleContent,
  { whole, passing, isSorted, cards }: Arranged,
): FendleContent {
  const inOrder = orderedAs(passing)
  const openTasks = inOrder(whole.openTasks)
  const ids = new Set(passing.map(({ id }) => id))
  const indexes = inOrder(whole.places)
  return {
    ...content,
    notes: inOrder(cards),
    openTasks,
    openTaskCount: openTasks.length,
    doneTasks: isSorted
      ? inOrder(whole.doneTasks)
      : whole.doneTasks.filter(({ id }) => ids.has(id)),
    places: indexes,
    placeCount: indexes.length,
    keepsTaskOrder: isSorted,
  }
}

/** How much of each kind passes the filters, so that the chips say what they lead to. */
export function countPassing(
  whole: WholeFendle,
  passing: (rows: readonly PageRow[]) => readonly PageRow[],
): Pick<FendleContent, 'noteCount' | 'openTaskCount' | 'placeCount'> {
  const openIds = new Set<string>(whole.openTasks.map(({ id }) => id))
  return {
    noteCount: passing(whole.rows.notes).length,
    openTaskCount: passing(whole.rows.tasks).filter(({ id }) => openIds.has(id)).length,
    placeCount: passing(whole.rows.places).length,
  }
}

/** Leaves out what isn't among `rows`. */
function orderedAs(rows: readonly { id: string }[]) {
  const indexes = new Map(rows.map(({ id }, index) => [id, index]))
  return <Row extends { id: string }>(others: readonly Row[]): Row[] =>
    others
      .flatMap((row) => {
        const index = indexes.get(row.id)
        return index === undefined ? [] : { row, place: index }
      })
      .sort((a, b) => a.place - b.place)
      .map(({ row }) => row)
}
