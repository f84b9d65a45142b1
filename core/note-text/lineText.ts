import type { Inline } from './document'
import { serializeMarkdown } from './writer'

/** Escapes the text, because otherwise "M*A*S*H" would lose its stars. */
export function lineText(children: Inline[]): string {
  return serializeMarkdown({ blocks: [{ type: 'paragraph', children }] })
}
