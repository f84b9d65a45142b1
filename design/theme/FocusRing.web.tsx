import { createElement } from 'react'

/**
 * Shows where the keyboard is, in place of the browser's own ring. A field's ring lies around its
 * box, and a page of text needs none. `:where` lets a component's own style come first.
 */
export function FocusRing({ color }: { color: string }) {
  const rules = `
    :where(:focus-visible, :has(> input:focus-visible)) {
      outline: 2px solid ${color};
      outline-offset: 2px;
    }
    :where(input, textarea, [tabindex="-1"]) { outline: none }
  `
  return createElement('style', null, rules)
}
