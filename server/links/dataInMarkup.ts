import type { DataObject } from './structuredData'

const MOST_RECIPES = 20
const MOST_PARTS = 1000

/** The recipes that older pages mark in their own words, in the form of schema.org objects. */
export function dataInMarkup(document: Document): DataObject[] {
  const recipes = [...document.querySelectorAll('[itemtype$="schema.org/Recipe"]')]
  return recipes.slice(0, MOST_RECIPES).map((recipe) => {
    const parts = [...recipe.querySelectorAll('[itemprop]')].slice(0, MOST_PARTS)
    const said: Record<string, string[]> = {}
    for (const part of parts) {
      const name = part.getAttribute('itemprop') ?? ''
      said[name] = [...(said[name] ?? []), ...textsOf(part)]
    }
    return { ...said, '@type': 'Recipe' }
  })
}

function textsOf(part: Element): string[] {
  const written = part.getAttribute('content') ?? part.getAttribute('datetime')
  if (written) return [written]
  const lines = [...part.querySelectorAll('li, p')].slice(0, MOST_PARTS)
  return (lines.length > 0 ? lines : [part]).map(({ textContent }) => textContent ?? '')
}
