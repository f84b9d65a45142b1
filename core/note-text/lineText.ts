import type { Inline } from './document'
import { serializeMarkdown } from './writer'

/** One line as Markdown, in which words stay words: "M*A*S*H" would else lose its stars. */
export function lineText(children: Inline[]): string {
  return serializeMarkdown({ blocks: [{ type: 'paragraph', children }] })
}
