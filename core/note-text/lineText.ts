import type { Inline } from './document'
import { serializeMarkdown } from './writer'

/** Writes a line as Markdown and escapes its text. Otherwise "M*A*S*H" would lose its stars. */
export function lineText(children: Inline[]): string {
  return serializeMarkdown({ blocks: [{ type: 'paragraph', children }] })
}
