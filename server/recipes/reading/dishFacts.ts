import { SPELLED_COUNTS } from '@fendles/core/recipes/amounts/spelledNumbers'
import { stepTimes } from '@fendles/core/recipes/amounts/stepTimes'
import type { FoundRecipe } from './foundRecipe'
import { minutesIn } from './minutesIn'
import { PEOPLE, PORTIONS, SERVES, TIME_UNIT, TIMES } from './recipeWords'

type DishFacts = Pick<FoundRecipe, 'servings' | 'prepMinutes' | 'cookMinutes' | 'totalMinutes'>

const MAX_LABEL_LENGTH = 30
const LABEL = new RegExp(
  String.raw`(?<!\p{L})(?:time|${TIMES.prep}|${TIMES.cook}|${TIMES.total}|${SERVES})(?!\p{L})`,
  'iu',
)
const FACT = new RegExp(String.raw`^${LABEL.source}|^[\p{L} ]{1,20}:\s*\d+\s*${TIME_UNIT}`, 'iu')
const OF_TIME = /time|zeit|temps|tiempo|tempo/i
const VALUE = new RegExp(
  String.raw`^(?:about |under |less than |up to |~)?[\d\p{No}]|^(?:${SPELLED_COUNTS})$`,
  'iu',
)
const BARE_NUMBER = /^[\d\p{No}–-]{1,7}$/u
const LEVEL = /^(?:easy|medium|moderate|intermediate|hard|difficult)$/i
const MAX_UNIT_LENGTH = 15
/** Matches "servings" and "people". */
export const EATERS = new RegExp(`^(?:${PORTIONS}|${PEOPLE})$`, 'iu')

export function readDishFacts(texts: readonly string[]): DishFacts {
  const lines = joinLabelsAndValues(texts)
  const times = lines.flatMap(minutesIn)
  const timeOf = (kind: 'prep' | 'cook' | 'total') =>
    times.find((time) => time.kind === kind)?.minutes ?? null
  return {
    servings:
      lines.map(peopleIn).find((servings) => servings !== null) ??
      // Some pages show the servings as a "6" without a label, right after a level such as "Easy".
      lines.find((text, index) => BARE_NUMBER.test(text) && LEVEL.test(lines[index - 1] ?? '')) ??
      null,
    prepMinutes: timeOf('prep'),
    cookMinutes: timeOf('cook'),
    totalMinutes: timeOf('total'),
  }
}

/** How many lines such as "Serves 4" may come between the name of a dish and its ingredients. */
export const MAX_LINES_BELOW_NAME = 2

/** True for "Serves 4" and for "Takes an hour". */
export const isAboutDish = (text: string) => servingsIn(text) !== null || minutesIn(text).length > 0

const TIME_LABEL = new RegExp(
  String.raw`^(?:${TIMES.prep}|${TIMES.total}|cuisson|cocción|cottura|[\p{L} ]{0,20}(?:${OF_TIME.source}))(?!\p{L})`,
  'iu',
)

/** True for "Prep time: 15 min" and "Gesamtzeit ca. 1 Stunde", but not for the step "Bake 15 min". */
export const isTimeFact = (text: string) => TIME_LABEL.test(text) && minutesIn(text).length > 0

const COUNT = String.raw`\d{1,3}(?:\s*(?:[-–]|to|bis|à|a|o)\s*\d{1,3})?(?!\d|\s?\p{No}|\s\d+\/)`
const ABOUT = String.raw`(?:(?:about|approx\p{L}*\.?|around|ca\.?|circa|etwa|environ)\s+)?`
const SERVINGS = new RegExp(
  [
    // "Per serving: 247" and "Serving: 30 g" are nutrition facts.
    String.raw`(?<!\bper )\b(?:${SERVES})(?!\p{L})\s?:?\s*${ABOUT}${COUNT}`,
    String.raw`(?!\s*(?:${TIME_UNIT}|k?cal|m?g\b))(?:m?l\b|\s+(?!(?:prep|cook|total|time|serving size)\b)(?:(?:large|medium|small)\s)?\p{L}+`,
    // "1 loaf (10 slices)", "2 loaves, 10 slices each", "1 tray of 12 buns"
    String.raw`(?:\s\(\d+\s\p{L}+(?:\seach)?\)|,\s\d+\s\p{L}+\seach|\sof\s\d+\s\p{L}+)?)?`,
    // Not the "32 servings" of "$1.32 servings"
    String.raw`|(?:\b(?:for|für|pour|para|per) )?(?<!\d[.,])\b(?:${COUNT}|${SPELLED_COUNTS})\s+(?:${PORTIONS})(?!\p{L})`,
    String.raw`|\b(?:serves|feeds)\s?:?\s*(?:${SPELLED_COUNTS})(?!\p{L})`,
    String.raw`|^makes (?:${SPELLED_COUNTS}) \p{L}+(?=\.?$)`,
    // "For 4" and "Für 12 Stück", below the name of the dish, or "(for 4)" next to it
    String.raw`|(?<=^|\()(?:for|für|pour|para|per) ${ABOUT}${COUNT}(?: (?!${TIME_UNIT})\p{L}{4,})?(?=\)?$)`,
    // "6 pieces", below the name of the dish, or "(6 pieces)" next to it, but not "200 g bacon (6 slices)"
    String.raw`|(?<=^(?:\D{0,60}\()?)${COUNT} (?:pieces|pcs|slices|stück)(?=\)?$)`,
    // "4 people", but not "340 people made this"
    String.raw`|(?:(?<=^|\()|\b(?:for|für|pour|para|per) )(?:${COUNT}|${SPELLED_COUNTS}) (?:${PEOPLE})(?= *(?:$|[.,·|:)–-]))`,
  ].join(''),
  'iu',
)

export function servingsIn(text: string): string | null {
  return SERVINGS.exec(text)?.[0] ?? null
}

const SERVINGS_IN_NAME = new RegExp(
  String.raw`(?<=\p{L} )(?:for|für|pour|para|per) (?:\d{1,2}(?:\s?[-–]\s?\d{1,2})?|${SPELLED_COUNTS})$`,
  'iu',
)

/** Also finds the "for 8" of "Pavlova for 8". Only for the names of dishes, because steps say "Simmer for 8". */
export const servingsInName = (name: string) =>
  servingsIn(name) ?? SERVINGS_IN_NAME.exec(name)?.[0] ?? null

/** "Makes 1 large tray, serves 8" is for eight people, not for one. */
function peopleIn(text: string): string | null {
  const first = servingsIn(text)
  const next = first && servingsIn(text.slice(text.indexOf(first) + first.length))
  return next && /^serves/i.test(next) ? next : first
}

/** True for "Serves 4.", but not for "2 portions of rice". */
export const isServingsFact = (text: string) => servingsIn(text) === text.replace(/\.$/, '')

/** True for "Makes 12 buns, about 3 hours". */
export const beginsWithServings = (text: string) => SERVINGS.exec(text)?.index === 0

/** True for "6 pieces" and "Muffins (12 pieces)", but not for "2 portions of rice". */
export const endsWithServings = (text: string) =>
  text.replace(/\)$/, '').endsWith(servingsIn(text) ?? '\n')

/** Finds a sentence such as "Makes 24" in steps and notes. "Divide into 4 portions" doesn't count. */
export function servingsInSentences(texts: readonly string[]): string | null {
  const sentences = texts.flatMap((text) => text.split(/[.!]\s+|\(/))
  return servingsIn(sentences.find(beginsWithServings) ?? '')
}

/** Returns "Beef stew" for "Beef stew (serves 8)". */
export function withoutServings(text: string): string {
  const start = SERVINGS.exec(text)?.index ?? text.length
  return start === 0 ? text : text.slice(0, start).replace(/[^\p{L}\p{M}\d)]+$/u, '')
}

/** True for "Prep time", "20 min" and "Serves 4", but not for "Beef stew, serves 8". */
export const isFact = (text: string) =>
  isValue(text) || FACT.test(text) || SERVINGS.exec(text)?.index === 0

/** Joins labels with their values. Some pages put "Prep time" and "20 min" in separate elements, in either order. */
function joinLabelsAndValues(texts: readonly string[]): string[] {
  const parts = joinNumbersAndUnits(texts)
  const joined: string[] = []
  for (let at = 0; at < parts.length; at++) {
    if (!isLabel(parts[at])) {
      joined.push(parts[at] ?? '')
      continue
    }
    let last = at
    while (isValue(parts[last + 1]) && isLabel(parts[last + 2])) last += 2
    const isValueFirst = isValue(parts[at - 1]) && !isValue(parts[last + 1])
    const step = isValueFirst ? -1 : 1
    if (isValueFirst) joined.pop()
    for (; at <= last; at += 2) {
      const value = parts[at + step]
      if (value === undefined || !isValue(value)) continue
      const label = parts[at]?.replace(/:$/, '') ?? ''
      // "20" next to "Prep time" means minutes.
      const unit = BARE_NUMBER.test(value) && OF_TIME.test(label) ? ' min' : ''
      joined.push(`${label}: ${value}${unit}`)
    }
    at = isValue(parts[last + 1]) ? last + 1 : last
  }
  return joined
}

/** True for "Prep time" and "Serves". False for "Sour cream, for serving", which is an ingredient. */
const isLabel = (text = '') =>
  text.length <= MAX_LABEL_LENGTH &&
  !/\d|\b(?:per|for)\b/i.test(text) &&
  LABEL.test(text) &&
  // "Serves four" already contains its value.
  !isAboutDish(text)
const isValue = (text = '') => text.length <= MAX_LABEL_LENGTH && VALUE.test(text)

function joinNumbersAndUnits(texts: readonly string[]): string[] {
  return texts.flatMap((text, index) => {
    const next = texts[index + 1] ?? ''
    if (BARE_NUMBER.test(text) && isUnit(next)) return `${text} ${next}`
    return isUnit(text) && BARE_NUMBER.test(texts[index - 1] ?? '') ? [] : text
  })
}

function isUnit(text: string): boolean {
  const word = text.replace(/\.$/, '')
  if (word.length > MAX_UNIT_LENGTH) return false
  return EATERS.test(word) || stepTimes(`9 ${word}`)[0]?.end === word.length + 2
}
