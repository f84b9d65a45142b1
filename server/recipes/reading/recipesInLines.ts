import { foldName } from '@fendles/core/ids/textFolding'
import { type FoundIngredient, type FoundRecipe, MOST_RECIPES, recipeThatFits } from './foundRecipe'
import { minutesIn } from './minutesIn'
import { withoutNumber } from './splitSteps'
import type { TextLine } from './textLines'

type Section = 'ingredients' | 'steps' | 'equipment' | 'notes'

const HEADINGS: [Section, RegExp][] = [
  [
    'ingredients',
    /^(?:the )?ingredients?(?: list)?(?: (?:for|serves|makes) .*)?$|^(?:what |things )?you (?:will|ll)? ?need$|^(?:what|all) you need$/,
  ],
  [
    'steps',
    /^(?:the )?(?:(?:(?:cooking|baking|preparation) )?(?:steps?|methods?|directions?|instructions?)|preparations?|procedure|(?:here s )?how (?:to|i|we|you) (?:make|cook|prepare)(?: (?:it|this|them))?|let s (?:make it|cook))$/,
  ],
  ['equipment', /^(?:equipment|tools|utensils|special equipment)$/],
  ['notes', /^(?:(?:recipe|cook’?s?) )?(?:notes?|tips?)$/],
]
/** As headings these say what to do, also with the name of the dish. */
const HOW_TO =
  /^(?:how to (?:make|cook|prepare|bake)\b|(?:cooking|assembly|to (?:cook|assemble|serve)):?$)/i
const LONGEST_HEADING = 60
/** Between the name of a dish and its ingredients: whom it serves, how long it takes. */
const MOST_LINES_ABOVE = 8

export type RecipeInLines = { recipe: FoundRecipe; from: TextLine; to: TextLine }

/**
 * The recipes that stand in a text under headings such as "Ingredients" and "Method". Both are needed:
 * "Ingredients" alone is a heading of many lists.
 */
export function recipesInLines(lines: readonly TextLine[]): RecipeInLines[] {
  const starts = lines.flatMap((line, index) => (sectionOf(line) === 'ingredients' ? [index] : []))
  // "Ingredients" may come twice, for the dough and the filling, before the steps of both.
  const wholes = starts.filter((start, place) => {
    const before = starts[place - 1]
    return (
      before === undefined || lines.slice(before, start).some((line) => sectionOf(line) === 'steps')
    )
  })
  return wholes.slice(0, MOST_RECIPES).flatMap((start, place) => {
    const above = linesAbove(lines, wholes[place - 1] ?? -1, start)
    const isFirst = place === 0 && wholes.length > 1
    const next = wholes[place + 1]
    const end = next === undefined ? lines.length : next - linesAbove(lines, start, next).length
    const sections = readSections(lines.slice(start, end))
    const steps = sections.steps.flatMap((step) => withoutNumber(step) ?? [])
    const read = { ...sections, steps }
    if (read.ingredients.length === 0 || read.steps.length === 0) return []
    const recipe = recipeThatFits({ ...headOf(above, isFirst), ...read })
    const [from, to] = [above[0] ?? lines[start], lines[end - 1]]
    return recipe && from && to ? [{ recipe, from, to }] : []
  })
}

export function sectionOf({ text, heading }: TextLine): Section | null {
  if (text.length > LONGEST_HEADING) return null
  if (heading !== null && HOW_TO.test(text)) return 'steps'
  const words = foldName(text.replace(/\(.*\)|:.*$|[^\p{L}\p{N}\p{P} ]+/gu, ''))
  return HEADINGS.find(([, pattern]) => pattern.test(words))?.[0] ?? null
}

/** The lines about a dish that come before its ingredients, from its name on. */
function linesAbove(lines: readonly TextLine[], last: number, start: number): TextLine[] {
  const above = lines.slice(last + 1, start)
  const name = above.findLastIndex(({ heading }) => heading !== null)
  const isFirst = last === -1
  // What comes after the name is the cook's own story, however long.
  if (name !== -1 && (isFirst || above.slice(name).every((line) => !isStep(line)))) {
    return above.slice(name)
  }
  const end = above.findLastIndex((line) => isStep(line) || sectionOf(line) !== null)
  const short = above.slice(Math.max(end + 1, above.length - MOST_LINES_ABOVE))
  return short.slice(
    Math.max(
      0,
      short.findIndex(({ text }) => text !== ''),
    ),
  )
}

const isStep = (line: TextLine) =>
  (line.isItem || /[.!]$/.test(line.text)) && !isAboutDish(line.text)

/** "Serves 4. Takes an hour." */
const isAboutDish = (text: string) => servingsIn(text) !== null || minutesIn(text).length > 0

/** `isFirst` of several: what stands above all of them is the name of the book. */
export function headOf(above: readonly TextLine[], isFirst: boolean): Partial<FoundRecipe> {
  const texts = above.map(({ text }) => text).filter(Boolean)
  const names = texts.filter((text) => !isAboutDish(text))
  const isMarked = above[0]?.heading !== null
  const times = texts.flatMap(minutesIn)
  const timeOf = (kind: 'prep' | 'cook' | 'total') =>
    times.find((time) => time.kind === kind)?.minutes ?? null
  return {
    title: (isFirst && !isMarked ? names.at(-1) : names[0]) ?? null,
    servings: texts.map(servingsIn).find((servings) => servings !== null) ?? null,
    prepMinutes: timeOf('prep'),
    cookMinutes: timeOf('cook'),
    totalMinutes: timeOf('total'),
  }
}

function servingsIn(text: string): string | null {
  const pattern =
    /\b(?:serves|makes|yields?|servings|portions)\b:?\s*(?:about\s+)?\d+(?:\s*(?:-|–|to)\s*\d+)?(?:\s+\p{L}+)?|\b\d+(?:\s*(?:-|–|to)\s*\d+)?\s+(?:servings|portions|people)\b/iu
  return pattern.exec(text)?.[0] ?? null
}

/** "#dinner #winter", "Follow @ann for more" */
const ABOUT_POST = /^(?:follow\b.*@\S|[#@][^\s#]+(?:\s+[#@][^\s#]+)*$)/i

type Sections = Pick<FoundRecipe, 'ingredients' | 'steps' | 'equipment' | 'notes'> & {
  servings?: string
}

function readSections(lines: readonly TextLine[]): Sections {
  const found: Sections = { ingredients: [], steps: [], equipment: [], notes: [] }
  let section: Section | null = null
  let level = 0
  let group: string | null = null
  let before: TextLine | null = null
  let isList = false
  for (const line of lines) {
    if (ABOUT_POST.test(line.text)) continue
    const next = sectionOf(line)
    if (next) {
      section = next
      isList = false
      level = line.heading ?? 0
      group = null
      before = null
      const servings = servingsIn(line.text)
      if (servings) found.servings = servings
      // "Ingredients: flour, water, salt"
      const rest = /:\s*(\S.*)$/.exec(line.text)?.[1]
      if (rest && section === 'ingredients') {
        found.ingredients.push(...rest.split(/[,;]\s+/).map((text) => ({ text, group })))
      } else if (rest) found[section as 'steps'].push(rest)
      continue
    }
    if (section === null || line.text === '') {
      before = null
      continue
    }
    isList ||= line.isItem
    // Below a list, the cook goes on about other things.
    const isBeside = isList && !line.isItem && before === null && line.heading === null
    if (isBeside && !line.isIndented && groupIn(line) === null) continue
    // What has a heading as large as "Method" is about something else.
    const isNumbered = /^step\s*\d/i.test(line.text)
    const isOther = line.heading !== null && !isNumbered && level > 0 && line.heading <= level
    if (isOther && section !== 'ingredients') section = null
    else if (section === 'ingredients') {
      const name = groupIn(line)
      if (name !== null) group = name
      else addIngredient(found.ingredients, { text: line.text, group }, before)
    } else if (line.heading === null && groupIn(line) === null) {
      addText(found[section as 'steps'], line, before)
    }
    before = line
  }
  return found
}

/** "For the sauce:" or a small heading, among ingredients and steps. */
export function groupIn({ text, heading, isItem }: TextLine): string | null {
  const isGroup =
    heading !== null ||
    (!isItem && text.length <= LONGEST_HEADING && /:$|^for the \S+(?: \S+)?$/i.test(text))
  return isGroup ? text.replace(/:$/, '').replace(/^for the\s+/i, '') : null
}

/** On pages an amount can have a part of its own. */
const BARE_AMOUNT =
  /^[\d\p{No}.,/ –-]+(?:(?:k?g|[md]?l|cm|oz|lbs?|tsps?|tbsps?|cups?|bunch)\.?)?$/iu

/** Files break lines where the paper ends. */
function addIngredient(all: FoundIngredient[], line: FoundIngredient, before: TextLine | null) {
  const last = all.at(-1)
  const goesOn =
    BARE_AMOUNT.test(last?.text ?? '') ||
    (before && /(?:,|\b(?:and|or|for|of|the|with|a|to|in|plus|into))$/i.test(before.text))
  if (last && goesOn) last.text += ` ${line.text}`
  else all.push(line)
}

function addText(
  all: string[],
  { text, isItem, isIndented }: TextLine,
  before: TextLine | null,
): void {
  const last = all.at(-1)
  const isBroken = before && !/[.!?:;]$/.test(before.text) && /^[\p{Ll}\d(°½¼¾]/u.test(text)
  if (last && !isItem && (isBroken || isIndented || before?.isItem))
    all[all.length - 1] = `${last} ${text}`
  else all.push(text)
}
