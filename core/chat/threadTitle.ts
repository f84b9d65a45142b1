import { stripInlineMarkdown } from '../note-text/plainText'

export const UNTITLED_THREAD = 'New chat'

type TitledThread = {
  title?: string | null
  lastMessage?: { content: string }
}

export function threadTitle({ title, lastMessage }: TitledThread): string {
  const text = title?.trim() || lastMessage?.content.trim()
  return text ? stripMessageMarkdown(text) : UNTITLED_THREAD
}

export function stripMessageMarkdown(text: string): string {
  return stripInlineMarkdown(text.replace(/^#+\s+/gm, '')).trim()
}
