import type { Inline } from './document'
import { serializeMarkdown } from './writer'

/** Writes one line as Markdown, escaped so that "M*A*S*H" keeps its stars. */
export function lineText(children: Inline[]): string {
  return serializeMarkdown({ blocks: [{ type: 'paragraph', children }] })
}
