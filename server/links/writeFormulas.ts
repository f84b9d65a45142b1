import { formulaText } from '@fendles/core/values/formulaText'

/** As MathML, as LaTeX for a script that draws it, or as a picture in a blog. */
const FORMULA = 'math, script[type^="math/tex"], img.latex'
/** Elements that contain a formula as hidden MathML, and again as a picture or drawn with letters. */
const DRAWN_FORMULA = '.mwe-math-element, .katex, mjx-container'

/** Replaces formulas with text. Articles are read without pictures and hidden parts, so they would be missing. */
export function writeFormulas(document: Document): void {
  for (const formula of document.querySelectorAll(FORMULA)) {
    const text =
      formula.localName === 'math'
        ? formulaText(formula)
        : (formula.getAttribute('alt') ?? formula.textContent)
    const drawn = formula.closest(DRAWN_FORMULA)
    if (drawn) drawn.textContent = text
    else formula.replaceWith(text)
  }
}
