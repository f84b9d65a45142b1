import { createElement } from 'react'

/**
 * What a browser draws around the app: the page behind it, the caret, and a ring that shows where the
 * keyboard is. A field's ring lies around its box, and a page of text needs none. `:where` lets a component's
 * own style come first. Nor does a held finger select the words of what it holds. A hint that has no room
 * ends in dots, as on phones.
 */
export function PageStyle({ ring, ground }: { ring: string; ground: string }) {
  const rules = `
    :root, :root body { background: ${ground} }
    :where(:focus-visible, :has(> input:focus-visible)) {
      outline: 2px solid ${ring};
      outline-offset: 2px;
    }
    :where(input, textarea, [tabindex="-1"]) { outline: none }
    input, textarea { caret-color: ${ring} }
    input:placeholder-shown { text-overflow: ellipsis }
    :where([role=link], [role=button]) { -webkit-user-select: none; user-select: none }
  `
  return createElement('style', null, rules)
}
