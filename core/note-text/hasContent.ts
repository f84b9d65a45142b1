import { previewLines, shownLines } from './previewLines'

/** Whether anything was written in a note. An empty box or bullet is nothing yet; a picture is something. */
export function hasContent({ title, body }: { title: string; body: string }): boolean {
  if (title.trim() !== '' || body.includes('](')) return true
  // Nearly always the beginning tells.
  return [previewLines, shownLines].some((read) =>
    read(body).some(({ text }) => !/^\d+[.)] $/.test(text)),
  )
}
