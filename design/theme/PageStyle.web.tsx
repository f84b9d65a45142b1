import { createElement } from 'react'

/**
 * Global styles for browsers: the page's background, the caret and the focus ring. The ring of a text field is
 * drawn around its box, and multi-line text has none. Elements that Tab skips have none either, except links: the days
 * of a calendar are links, and the arrow keys move the focus between them. `:where` gives these rules the lowest
 * priority, so that components can override them. Also prevents selecting text with a long press on buttons, and
 * shortens long placeholders with an ellipsis.
 *
 * Keeps the app's own colours in the system's high-contrast mode, which would remove backgrounds. Without them, nobody
 * could see what is ticked, selected or switched on.
 */
export function PageStyle({ ring, ground }: { ring: string; ground: string }) {
  const rules = `
    :root { forced-color-adjust: none }
    :root, :root body { background: ${ground} }
    :where(:focus-visible, :has(> input:focus-visible)) {
      outline: 2px solid ${ring};
      outline-offset: 2px;
    }
    :where(input, textarea, [tabindex="-1"]:not([role=link])) { outline: none }
    input, textarea { caret-color: ${ring} }
    input:placeholder-shown { text-overflow: ellipsis }
    :where([role=link], [role=button]) { -webkit-user-select: none; user-select: none }
  `
  return createElement('style', null, rules)
}
