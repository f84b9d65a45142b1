import { count } from '@fendles/core/wording/count'

type PageDraft =
  | { page: number; problem: null }
  /** `problem` is null if nothing was typed. */
  | { page: null; problem: string | null }

export function readPageDraft(typed: string, pageCount: number | null): PageDraft {
  const text = typed.trim()
  if (text === '') return { page: null, problem: null }
  if (!/^\d+$/.test(text)) return { page: null, problem: 'Whole pages only' }
  const page = Number(text)
  if (page === 0) return { page: null, problem: 'Pages start at 1' }
  if (pageCount !== null && pageCount > 0 && page > pageCount) {
    return { page: null, problem: `This book has ${count(pageCount, 'page')}` }
  }
  return { page, problem: null }
}
