import { cutText } from '@fendles/core/values/cutText'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { isRecord } from '@fendles/core/values/recordOf'
import { MAX_ADDRESS_LENGTH, MAX_NAME_LENGTH, MAX_TEXT_LENGTH } from './linkReading'

export type DataObject = Record<string, unknown>

/** The schema.org objects of a page, with those in lists and graphs. */
export function structuredData(document: Document): DataObject[] {
  const scripts = [...document.querySelectorAll('script[type]')]
  // Some name their letters behind it: "application/ld+json; charset=utf-8".
  const stated = scripts.filter((script) => /ld\+json/i.test(script.getAttribute('type') ?? ''))
  return stated.flatMap(({ textContent }) => objectsIn(jsonByHand(textContent ?? '')))
}

/** Many pages write it by hand, with lines that break inside a text, comments around it, or "\\'". */
function jsonByHand(text: string): unknown {
  const parsed = parsedJson(text)
  if (parsed !== null) return parsed
  const bare = text
    .replace(/^\s*(?:\/\/|\/\*)?\s*<!(?:--|\[CDATA\[)(?:\s*\*\/)?/, '')
    .replace(/(?:\/\/|\/\*)?\s*(?:-->|\]\]>)(?:\s*\*\/)?\s*$/, '')
    .replace(/;\s*$/, '')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what JSON refuses.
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

/** Of the actors of a film, say, and of the objects themselves. */
const MAX_LIST_LENGTH = 50

/** As much of it as is worth sending on. */
export function dataThatFits(objects: DataObject[]): DataObject[] {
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

/** Whether an object is of a type, or of one of several: "NewsArticle" and "Article" are articles. */
export function isOfType({ '@type': type }: DataObject, wanted: RegExp): boolean {
  // "http://schema.org/Recipe"
  return [type]
    .flat()
    .some((one) => typeof one === 'string' && wanted.test(one.replace(/^.*[/#:]/, '')))
}

/** A text of an object, or the one under `key` where another object stands in its place. */
export function textIn(value: unknown, key: 'name' | 'url'): string | null {
  const [first] = [value].flat()
  const text = isRecord(first) ? first[key] : first
  if (typeof text !== 'string' || text.trim() === '') return null
  // A part of an address leads nowhere.
  if (key === 'url') return text.length > MAX_ADDRESS_LENGTH ? null : text.trim()
  return cutText(text.trim(), MAX_NAME_LENGTH)
}

export function positiveNumber(text: string | null): number | null {
  return Number(text) > 0 ? Number(text) : null
}

/** From "75" or "PT1M15S". */
export function secondsIn(text: string | null): number | null {
  // Some write the days behind the T, or years and months that are none.
  const parts = /^P(?:0+Y0+M)?T?(?:(\d+)D)?T?(?:([\d.]+)H)?(?:(\d+)M)?(?:([\d.]+)S)?$/i.exec(
    text ?? '',
  )
  if (!parts) return positiveNumber(text)
  const [, days = 0, hours = 0, minutes = 0, rest = 0] = parts.map(Number).map((n) => n || 0)
  return ((days * 24 + hours) * 60 + minutes) * 60 + rest || null
}
