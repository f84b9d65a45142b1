import { parsedJson } from '@fendles/core/values/parsedJson'
import { pageBlocks } from './pageBlocks'
import type { DataObject } from './structuredData'

const MAX_RECIPES = 20
const MAX_PARTS = 1000
/** A recipe, its method, a step and what it says. */
const MAX_DEPTH = 3

/** The recipes that older pages mark in their own words, in the form of schema.org objects. */
export function dataInMarkup(document: Document): DataObject[] {
  const recipes = [...document.querySelectorAll('[itemtype$="schema.org/Recipe"]')]
  return recipes
    .slice(0, MAX_RECIPES)
    .map((recipe) => ({ ...objectIn(recipe, MAX_DEPTH), '@type': 'Recipe' }))
}

function objectIn(scope: Element, depth: number): DataObject {
  const said: Record<string, unknown[]> = {}
  for (const part of [...scope.querySelectorAll('[itemprop]')].slice(0, MAX_PARTS)) {
    // The name of the cook isn't that of the dish.
    if (part.parentElement?.closest('[itemscope]') !== scope) continue
    const name = part.getAttribute('itemprop') ?? ''
    const inner = depth > 0 && part.hasAttribute('itemscope') ? objectIn(part, depth - 1) : {}
    const isObject = Object.keys(inner).length > 0
    said[name] = [...(said[name] ?? []), ...(isObject ? [inner] : valuesOf(part, name))]
  }
  return said
}

function valuesOf(part: Element, name: string): unknown[] {
  const written = part.getAttribute('content') ?? part.getAttribute('datetime')
  if (written) return [/^\s*[[{]/.test(written) ? parsedJson(written) : written]
  const items = linesIn(part, 'li')
  const isText = /instructions|description/i.test(name)
  const lines = items.length > 0 || !isText ? items : linesIn(part, 'p')
  return (lines.length > 0 ? lines : [part]).map(wordsOf)
}

/** The innermost ones, as each of those is a line of its own. */
function linesIn(part: Element, tag: 'li' | 'p'): Element[] {
  return [...part.querySelectorAll(tag)]
    .slice(0, MAX_PARTS)
    .filter((line) => line.querySelector(tag) === null)
}

/** An amount, its unit and what it is of can each have a part of the page. */
function wordsOf(part: Element): string {
  return pageBlocks(part)
    .map(({ text }) => text)
    .join(' ')
}
