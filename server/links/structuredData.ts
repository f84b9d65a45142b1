import { cutText } from '@fendles/core/values/cutText'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { isRecord } from '@fendles/core/values/recordOf'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { MAX_ADDRESS_LENGTH, MAX_NAME_LENGTH, MAX_TEXT_LENGTH } from './linkReading'

export type DataObject = Record<string, unknown>

/** The types of everything that people save a page for, except places. */
export const CONTENT =
  /^(?:Audio|Book|Course|Movie|Music|Podcast|Product|Recipe|TV|Video)|(?:Application|Article|Event|Posting)$/

/** Collects the schema.org objects of a page, including those in lists and graphs. */
export function structuredData(document: Document): DataObject[] {
  const scripts = [...document.querySelectorAll('script[type]')]
  // Some pages add the character set to the type: "application/ld+json; charset=utf-8".
  const jsonScripts = scripts.filter((script) =>
    /ld\+json/i.test(script.getAttribute('type') ?? ''),
  )
  return jsonScripts.flatMap(({ textContent }) =>
    objectsIn(parseHandwrittenJson(textContent ?? '')),
  )
}

/**
 * Parses JSON with the usual mistakes of handwritten pages: line breaks within texts, comments around the JSON,
 * escaped apostrophes or trailing commas.
 */
function parseHandwrittenJson(text: string): unknown {
  const parsed = parsedJson(text)
  if (parsed !== null) return parsed
  const bare = text
    .replace(/^\s*(?:\/\/|\/\*)?\s*<!(?:--|\[CDATA\[)(?:\s*\*\/)?/, '')
    .replace(/(?:\/\/|\/\*)?\s*(?:-->|\]\]>)(?:\s*\*\/)?\s*$/, '')
    .replace(/;\s*$/, '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: JSON doesn't allow control characters.
    .replace(/[\u0000-\u001f]+/g, ' ')
    .replaceAll("\\'", "'")
    .replace(/,\s?(?=[}\]])/g, '')
  return parsedJson(bare)
}

function objectsIn(value: unknown): DataObject[] {
  if (Array.isArray(value)) return value.flatMap(objectsIn)
  if (!isRecord(value)) return []
  const { '@graph': graph, mainEntity, ...object } = value
  return [...('@type' in object ? [object] : []), ...objectsIn(graph), ...objectsIn(mainEntity)]
}

/** Limits the number of objects on a page, and the length of lists within them, such as a film's actors. */
const MAX_LIST_LENGTH = 50

export function limitData(objects: DataObject[]): DataObject[] {
  let room = MAX_TEXT_LENGTH
  return objects
    .slice(0, MAX_LIST_LENGTH)
    .map(withShortLists)
    .filter((object) => {
      const { length } = JSON.stringify(object)
      const fits = length <= room
      if (fits) room -= length
      return fits
    })
}

function withShortLists(object: DataObject): DataObject {
  const values = Object.entries(object).map(([name, value]) => [
    name,
    Array.isArray(value) ? value.slice(0, MAX_LIST_LENGTH) : value,
  ])
  return Object.fromEntries(values)
}

export function isOfType({ '@type': type }: DataObject, wanted: RegExp): boolean {
  // The type can also be an address, or in lower case: "http://schema.org/Recipe", "product".
  return [type]
    .flat()
    .some(
      (one) =>
        typeof one === 'string' && wanted.test(startWithCapital(one.replace(/^.*[/#:]/, ''))),
    )
}

/** Some pages write "Ida Holm", others {"name": "Ida Holm"}. */
export function textIn(value: unknown, key: 'name' | 'url'): string | null {
  const [first] = [value].flat()
  const text = isRecord(first) ? first[key] : first
  if (typeof text !== 'string' || text.trim() === '') return null
  // Addresses aren't cut, because a part of an address leads nowhere.
  if (key === 'url') return text.length > MAX_ADDRESS_LENGTH ? null : text.trim()
  return cutText(text.trim(), MAX_NAME_LENGTH)
}

export function positiveNumber(text: string | null): number | null {
  return Number(text) > 0 ? Number(text) : null
}

/** Parses "75" or "PT1M15S". */
export function secondsIn(text: string | null): number | null {
  // Some pages write the days after the T, or add zero years and months.
  const parts = /^P(?:0+Y0+M)?T?(?:(\d+)D)?T?(?:([\d.]+)H)?(?:(\d+)M)?(?:([\d.]+)S)?$/i.exec(
    text ?? '',
  )
  if (!parts) return positiveNumber(text)
  const [, days = 0, hours = 0, minutes = 0, seconds = 0] = parts.map(Number).map((n) => n || 0)
  return ((days * 24 + hours) * 60 + minutes) * 60 + seconds || null
}
