import { useState } from 'react'

type Row = { id: string }

/** Puts the rows of `ids` first, in that order, then all others. */
export function inStableOrder<R extends Row>(rows: readonly R[], ids: readonly string[]): R[] {
  const orderOf = ({ id }: Row) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
  return rows.toSorted((a, b) => orderOf(a) - orderOf(b))
}

type Question = { searchKey: string; isAnswered: boolean }

/** Keeps rows in their order until the search changes, so that a ticked task doesn't move. */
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
