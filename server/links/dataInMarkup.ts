import { parsedJson } from '@fendles/core/values/parsedJson'
import { PLACE } from '../places/placeOnPage'
import { pageBlocks } from './pageBlocks'
import { CONTENT, type DataObject, isOfType } from './structuredData'

const MAX_OBJECTS = 20
const MAX_PARTS = 1000
/** A recipe contains its method, which contains steps, which contain text. */
const MAX_DEPTH = 3

/** Reads `itemprop` attributes, which many shops and older pages use, and returns them as schema.org objects. */
export function dataInMarkup(document: Document): DataObject[] {
  const scopes = [...document.querySelectorAll('[itemtype*="schema.org/"]')]
  return scopes
    .map((scope) => ({ scope, type: scope.getAttribute('itemtype') }))
    .filter(({ type }) => [CONTENT, PLACE].some((wanted) => isOfType({ '@type': type }, wanted)))
    .slice(0, MAX_OBJECTS)
    .map(({ scope, type }) => ({ ...objectIn(scope, MAX_DEPTH), '@type': type }))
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
  const entries = Object.entries(valuesByName)
  return Object.fromEntries(
    entries.map(([name, values]) => [name, values.length === 1 ? values[0] : values]),
  )
}

function valuesOf(part: Element, name: string): unknown[] {
  // Links and pictures usually have no text.
  const names = ['content', 'datetime', ...(part.textContent ? [] : ['href', 'src'])]
  const written = names.map((one) => part.getAttribute(one)).find(Boolean)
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
