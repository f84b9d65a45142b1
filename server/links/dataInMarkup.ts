import { parsedJson } from '@fendles/core/values/parsedJson'
import { pageBlocks } from './pageBlocks'
import type { DataObject } from './structuredData'

const MAX_RECIPES = 20
const MAX_PARTS = 1000
/** A recipe contains its method, which contains steps, which contain text. */
const MAX_DEPTH = 3

/** Reads recipes from `itemprop` attributes, which older pages use, and returns them as schema.org objects. */
export function dataInMarkup(document: Document): DataObject[] {
  const recipes = [...document.querySelectorAll('[itemtype$="schema.org/Recipe"]')]
  return recipes
    .slice(0, MAX_RECIPES)
    .map((recipe) => ({ ...objectIn(recipe, MAX_DEPTH), '@type': 'Recipe' }))
}

function objectIn(scope: Element, depth: number): DataObject {
  const valuesByName: Record<string, unknown[]> = {}
  for (const part of [...scope.querySelectorAll('[itemprop]')].slice(0, MAX_PARTS)) {
    // Properties of nested objects, such as the author's name, belong in those objects.
    if (part.parentElement?.closest('[itemscope]') !== scope) continue
    const name = part.getAttribute('itemprop') ?? ''
    const inner = depth > 0 && part.hasAttribute('itemscope') ? objectIn(part, depth - 1) : {}
    const isObject = Object.keys(inner).length > 0
    valuesByName[name] = [
      ...(valuesByName[name] ?? []),
      ...(isObject ? [inner] : valuesOf(part, name)),
    ]
  }
  return valuesByName
}

function valuesOf(part: Element, name: string): unknown[] {
  const written = part.getAttribute('content') ?? part.getAttribute('datetime')
  if (written) return [/^\s*[[{]/.test(written) ? parsedJson(written) : written]
  const items = linesIn(part, 'li')
  const isText = /instructions|description/i.test(name)
  const lines = items.length > 0 || !isText ? items : linesIn(part, 'p')
  return (lines.length > 0 ? lines : [part]).map(wordsOf)
}

/** Skips an element that contains others of the same tag, because it would repeat their text. */
function linesIn(part: Element, tag: 'li' | 'p'): Element[] {
  return [...part.querySelectorAll(tag)]
    .slice(0, MAX_PARTS)
    .filter((line) => line.querySelector(tag) === null)
}

/** Joins the texts inside an element, because an amount, its unit and its food can be in separate tags. */
function wordsOf(part: Element): string {
  return pageBlocks(part)
    .map(({ text }) => text)
    .join(' ')
}
