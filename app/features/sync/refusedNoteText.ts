import type { RefusedNote } from '@fendles/client/upload/refusedNotes'
import { markdownPreviewSplit } from '@fendles/core/note-text/preview'

type Texts = Pick<RefusedNote, 'title' | 'content'>

export function nameAndPreview({ title, content }: Texts): { name: string; preview: string } {
  const { first, rest } = markdownPreviewSplit(content)
  const ownTitle = title?.trim()
  if (ownTitle) return { name: ownTitle, preview: [first, rest].filter(Boolean).join(' ') }
  return { name: first || 'Untitled note', preview: rest }
}

export function fullText({ title, content }: Texts): string {
  return [title?.trim(), content.trim()].filter(Boolean).join('\n\n')
}
