import { createElement } from 'react'

/**
 * Global styles for browsers. `:where` gives rules the lowest priority, so that components can override them.
 *
 * - The system's high-contrast mode would remove backgrounds, and nobody could see what is ticked, selected or switched
 *   on. `forced-color-adjust` keeps the app's own colours.
 * - The focus ring of a text field is drawn around the box that contains it. Multi-line fields have none.
 * - Elements with `tabindex="-1"` have no focus ring, except links: the days of a calendar are
 *   links that the arrow keys can focus.
 * - A long press on a button or link doesn't select its text.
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
