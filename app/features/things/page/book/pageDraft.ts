import { count } from '@fendles/core/wording/count'

type PageDraft =
  | { page: number; problem: null }
  /** Nothing typed, or nothing that is a page; then `problem` says why. */
  | { page: null; problem: string | null }

/** What somebody typed as the page they have reached, in a book of so many pages. */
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
