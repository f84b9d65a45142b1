import { useState } from 'react'

type Row = { id: string }

/** Keeps known rows in their order, so that a task doesn't move away when it is ticked. */
export function inStableOrder<R extends Row>(rows: readonly R[], ids: readonly string[]): R[] {
  const orderOf = ({ id }: Row) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
  return rows.toSorted((a, b) => orderOf(a) - orderOf(b))
}

type Question = { searchKey: string; isAnswered: boolean }

/** Keeps the rows in the order of the first results for the same search. */
export function useStableOrder<R extends Row>(
  rows: readonly R[],
  { searchKey, isAnswered }: Question,
): R[] {
  const [kept, setKept] = useState<{ searchKey: string; ids: string[] }>({ searchKey: '', ids: [] })
  const isNew = isAnswered && kept.searchKey !== searchKey
  const ordered = inStableOrder(rows, isNew ? [] : kept.ids)
  const ids = ordered.map(({ id }) => id)
  if (isNew || (isAnswered && ids.join() !== kept.ids.join())) setKept({ searchKey, ids })
  return ordered
}
