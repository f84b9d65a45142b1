import { parseWebAddress } from '@fendles/core/links/webAddress'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { createFoodFinder, type FoodFinder } from './createFoodFinder'
import {
  EATERS,
  isAboutDish,
  isServingsFact,
  isTimeFact,
  readDishFacts,
  servingsIn,
  withoutServings,
} from './dishFacts'
import { type FoundIngredient, type FoundRecipe, limitRecipe, MAX_RECIPES } from './foundRecipe'
import { isForPart, isPartOfDish, partName } from './groupIngredients'
import { joinAmountsWithFoods } from './joinAmountsWithFoods'
import {
  beginsWithInstruction,
  countKitchenVerbs,
  hasTemperatureOrTime,
  isCooking,
  STORY_WORDS,
} from './kitchenWords'
import { minutesIn } from './minutesIn'
import { SERVES, STEP } from './recipeWords'
import { endsRecipe, MAX_HEADING_LENGTH, SERVE_WITH, type Section, sectionOf } from './sectionOf'
import { joinStepNames, removeStepNumber } from './splitSteps'
import { isTyped, PAGE_HEADING, type TextLine } from './textLines'

/** Labels such as "Metric" or "2x", above copies of the same ingredient list in other units or for more servings. */
const SYSTEMS =
  /^(?:(?:metric|imperial|us customary|cups|grams|us|units?|scale|[\d/½]+x|measurements?)[\s|/:–-]*)+$/i
/** A shorter line without a full stop may be the name of a part of the dish or of another dish, not a step. */
const MIN_STEP_LENGTH = 25
/** How many lines above the ingredients may belong to the dish if its name isn't a heading. */
const MAX_LINES_ABOVE = 8
const MAX_LISTS = 20
/**
 * A line longer than this isn't joined with the next one: `limitRecipe` cuts it anyway, and joining thousands of lines
 * is slow.
 */
const MAX_JOINED_LENGTH = 5000
/** More than a recipe keeps, because one ingredient can take several lines. */
const MAX_INGREDIENT_LINES = 2000
/** How far below a line to look for the next text. */
const MAX_LINES_BETWEEN = 12
/**
 * A text with fewer kitchen verbs is taken to be in an unknown language. A heading then belongs to the method if the
 * next line mentions an ingredient.
 */
const MIN_KITCHEN_VERBS = 3

export type RecipeInLines = { recipe: FoundRecipe; from: TextLine; to: TextLine }

/**
 * Finds the recipes in a text with headings such as "Ingredients" and "Method". Lists without steps don't count,
 * because many other lists are called "Ingredients".
 */
export function recipesInLines(lines: readonly TextLine[]): RecipeInLines[] {
  const starts = lines.flatMap((line, index) => (sectionOf(line) === 'ingredients' ? [index] : []))
  // "Ingredients" may come twice, for the dough and the filling, before the steps of both.
  const recipeStarts = starts.filter((start, index) => {
    const before = starts[index - 1]
    return (
      before === undefined || lines.slice(before, start).some((line) => sectionOf(line) === 'steps')
    )
  })
  const all = recipeStarts.slice(0, MAX_RECIPES).flatMap((start, index) => {
    const above = linesAbove(lines, recipeStarts[index - 1] ?? -1, start)
    const isFirst = index === 0 && recipeStarts.length > 1
    const next = recipeStarts[index + 1]
    const end = next === undefined ? lines.length : next - linesAbove(lines, start, next).length
    const sections = readSections(lines.slice(start, end), above[0]?.heading ?? 0)
    const isAbove = sections.steps.length === 0 && index === 0
    const foundSteps = isAbove ? stepsAbove(lines.slice(0, start)) : sections.steps
    const steps = joinStepNames(foundSteps.flatMap((step) => removeStepNumber(step) ?? []))
    const { facts, ...read } = { ...sections, steps }
    if (read.ingredients.length === 0 || read.steps.length === 0) return []
    // "What you need" can also be the heading above the tools for repairing a bicycle.
    const recipeText = [...read.ingredients.map(({ text }) => text), ...steps].join(' ')
    if (/need|brauch/i.test(lines[start]?.text ?? '') && !isCooking(recipeText)) return []
    const recipe = limitRecipe({ ...headOf(above, { isFirst, facts }), ...read })
    const [from, to] = [above[0] ?? lines[start], lines[end - 1]]
    return recipe && from && to ? [{ recipe, from, to }] : []
  })
  return mergeParts(all, lines)
}

/** Merges parts such as "For the frosting", with their own ingredients and steps, into the dish above. */
function mergeParts(all: readonly RecipeInLines[], lines: readonly TextLine[]): RecipeInLines[] {
  const dishes: RecipeInLines[] = []
  for (const one of all) {
    const dish = dishes.at(-1)
    const name = one.from.text
    if (!dish || !(isPartOfDish(name) || isIngredientOf(name, dish.recipe.ingredients))) {
      dishes.push(one)
      continue
    }
    const isAllParts = isPartOfDish(dish.from.text)
    const [first, part] = [dish.recipe, one.recipe]
    const recipe = limitRecipe({
      ...first,
      title: isAllParts ? headingAbove(lines, dish.from) : first.title,
      ingredients: [
        ...(isAllParts ? inGroup(first, dish.from.text) : first.ingredients),
        ...inGroup(part, name),
      ],
      steps: [...first.steps, ...part.steps],
      equipment: [...first.equipment, ...part.equipment],
      notes: [...first.notes, ...part.notes],
    })
    if (recipe) dishes.splice(-1, 1, { recipe, from: dish.from, to: one.to })
  }
  return dishes
}

/**
 * Whether a name such as "Vinaigrette (makes 1 cup)" is among the ingredients of the dish above, as "Vinaigrette
 * (recipe follows)".
 */
export const isIngredientOf = (name: string, foods: readonly { text: string }[]) =>
  foods.some(({ text }) => text.startsWith(`${nameAlone(name)} (`))

const nameAlone = (name: string) => name.replace(/\s?[(:].*$/, '')

/** Finds the name of a dish that begins with a part: "Carrot cake" above "For the cake". */
function headingAbove(lines: readonly TextLine[], start: TextLine): string | null {
  const above = lines.slice(0, lines.indexOf(start)).findLast(({ text }) => text !== '')
  return above && above.heading !== null ? above.text : null
}

const inGroup = ({ ingredients }: FoundRecipe, name: string) =>
  ingredients.map(({ text, group }) => ({ text, group: group ?? partName(nameAlone(name)) }))

const isCount = ({ text }: TextLine, next: TextLine | undefined) =>
  /^\d{1,3}$/.test(text) && EATERS.test(next?.text ?? '')

/** Some pages have their ingredients in a sidebar, which comes after the steps in the text. */
function stepsAbove(lines: readonly TextLine[]): string[] {
  const start = lines.findIndex((line) => sectionOf(line) === 'steps')
  return start === -1 ? [] : readSections(lines.slice(start)).steps
}

/** Reads each list below a heading such as "Ingredients", even if there are no steps. */
export function ingredientLists(lines: readonly TextLine[]): FoundRecipe[] {
  const starts = lines.flatMap((line, index) => (sectionOf(line) === 'ingredients' ? [index] : []))
  return starts
    .slice(0, MAX_LISTS)
    .flatMap(
      (start, index) => limitRecipe(readSections(lines.slice(start, starts[index + 1]))) ?? [],
    )
}

/** Returns the lines that introduce a dish, from its name to its ingredients. */
function linesAbove(lines: readonly TextLine[], previousStart: number, start: number): TextLine[] {
  const above = lines.slice(previousStart + 1, start)
  const name = above.findLastIndex(({ heading }) => heading !== null)
  const isFirst = previousStart === -1
  // Everything between the name and the ingredients is the author's introduction, however long.
  if (name !== -1 && (isFirst || above.slice(name).every((line) => !isStep(line)))) {
    return above.slice(name)
  }
  const begins = isFirst ? endOfIntroduction(above) : endOfDishAbove(above)
  const short = above.slice(Math.max(begins, above.length - MAX_LINES_ABOVE))
  return short.slice(
    Math.max(
      0,
      short.findIndex(({ text }) => text !== ''),
    ),
  )
}

/** Sentences above the first dish are an introduction, unless the only possible name is "Best brownies ever!" */
function endOfIntroduction(above: readonly TextLine[]): number {
  const end = above.findLastIndex(endsAbove) + 1
  const first = above.findIndex(({ text }) => text !== '')
  const isFirstName = above.length <= MAX_LINES_ABOVE && above[first]?.text.endsWith('!')
  return isFirstName && !above.slice(end).some(isName) ? first : end
}

/**
 * Finds where the steps of the previous dish end, even if they have no full stops. Its last steps are right below
 * another step or "Method", and the last line that isn't about servings or times is the name of the next dish.
 */
function endOfDishAbove(above: readonly TextLine[]): number {
  const last = above.findLastIndex(endsAbove)
  const name = above.findLastIndex(isName)
  const isBelowHeading = last !== -1 && sectionOf(above[last] as TextLine) !== null
  let end = last + 1
  while (isBelowHeading && above[end]?.text === '') end++
  while (above[end]?.text) end++
  // There is no empty line between the steps and the name.
  if (name < end) return isBelowHeading ? Math.max(name, last + 1) : last + 1
  return Math.max(end, above.findLastIndex((line, index) => index < name && isStepLike(line)) + 1)
}

const isName = ({ text }: TextLine) => text !== '' && !isAboutDish(text)

const endsAbove = (line: TextLine) => isStep(line) || sectionOf(line) !== null

const isStep = (line: TextLine) =>
  (line.isItem || /[.!]$/.test(line.text)) && !isAboutDish(line.text)

/**
 * Reads a dish's name, servings and times from the lines above its ingredients, and from the `facts` further below.
 * Above the first of several recipes (`isFirst`), the name of the book may come before that of the dish.
 */
function headOf(
  above: readonly TextLine[],
  { isFirst, facts: more }: { isFirst: boolean; facts: readonly string[] },
): Partial<FoundRecipe> {
  const texts = above.map(({ text }) => text).filter(Boolean)
  // "Hi Tom," and "here is the recipe:" come before the name.
  const isName = (text: string) => !/[,:]$/.test(text)
  const names = (texts.some(isName) ? texts.filter(isName) : texts)
    .map(withoutServings)
    .filter(
      (text) => !isAboutDish(text) && !parseWebAddress(text) && !/\p{Ll}{3}[.!?]\s/u.test(text),
    )
  const isMarked = above[0]?.heading !== null
  const name = isFirst && !isMarked ? names.at(-1) : names[0]
  const facts = readDishFacts([...texts, ...more])
  // Use a time without a label only if it is the only time in its line.
  const [some] = texts.map(minutesIn).find(([time, more]) => time?.kind === 'some' && !more) ?? []
  const isTimed = facts.prepMinutes !== null || facts.cookMinutes !== null
  return {
    ...facts,
    totalMinutes: facts.totalMinutes ?? (isTimed ? null : (some?.minutes ?? null)),
    title: name && isForPart(name) ? partName(name) : (name ?? null),
  }
}

/** "#dinner #winter", "Follow @ann for more", and other texts about the page rather than the dish. */
const ABOUT_POST =
  /^(?:follow\b.*@\S|[#@][^\s#]+(?:\s+[#@][^\s#]+)*$|advertisement\b|(?:print|pin|save) (?:this )?recipe$|(?:buy|shop) (?:now|ingredients)\b|(?:sign up|subscribe)\b|photo(?:graph[sy]?)?(?: credit| by)|reprinted\b|recipe courtesy\b|\d+ seconds? of\b|keywords?\b|(?:rating|difficulty|bewertung|schwierigkeitsgrad|difficulté)\s?:|serving size\b|©|.{0,50}\bcook(?:ing)? mode)/i

/** "Serves", with or without a number after it. */
const SERVINGS_LABEL = new RegExp(String.raw`^(?:${SERVES})(?:\s?:|$|\s+\d)`, 'i')
/** "Ingredients for 12 muffins" */
const SERVINGS_IN_HEADING = /\s(?:for|für|pour|para|per)\s(\d+\s(?!min)\p{L}[^:()]*)/iu
const STEP_LABEL = new RegExp(String.raw`^(?:${STEP})\s*\d`, 'iu')

type Sections = Pick<FoundRecipe, 'ingredients' | 'steps' | 'equipment' | 'notes'> & {
  servings?: string
  /** Lines such as "Prep time: 15 min" among the ingredients or above the first step. */
  facts: string[]
}

function readSections(all: readonly TextLine[], titleLevel = 0): Sections {
  const lines = all.filter(({ text }) => !ABOUT_POST.test(text))
  const sections: Sections = { ingredients: [], steps: [], equipment: [], notes: [], facts: [] }
  let section: Section | null = null
  let level = 0
  let group: string | null = null
  let before: TextLine | null = null
  let isList = false
  let isSpread = false
  let isUnrelated = false
  let foods: FoodFinder | null = null
  const isForeign = countKitchenVerbs(lines.map(({ text }) => text).join(' ')) < MIN_KITCHEN_VERBS
  const namesApart = findNamesApart(lines)
  // "200 g flour," above "3 eggs," and "salt"
  const isCommaList = lines.some(
    ({ text }, at) => text.endsWith(',') && readAmount(lines[at + 1]?.text ?? '') !== null,
  )
  const otherFoods: FoundIngredient[] = []
  const listStarts: number[] = []
  for (const [at, line] of lines.entries()) {
    const isShort = line.text.length <= MAX_HEADING_LENGTH
    if (section === 'ingredients' && isShort && SYSTEMS.test(line.text)) continue
    const next = lines
      .slice(at + 1, at + MAX_LINES_BETWEEN)
      .find((one) => /\p{L}/u.test(one.text) && !foods?.kindOf(one))
    const isBelowFoods: boolean = section === 'ingredients' && sections.ingredients.length > 0
    // In some recipes, the steps follow the ingredients without a heading.
    if (isBelowFoods && isCookingInstruction(line) && isStepLike(next)) section = 'steps'
    const named: Section | null =
      sectionOf(line) ?? (isBelowFoods && isMethodHeading(line, next) ? 'steps' : null)
    const isPart =
      isBelowFoods && SERVE_WITH.test(line.text) && readAmount(next?.text ?? '') !== null
    // "Ingredients: flour, water, salt"
    const textAfterLabel = /:\s*(\S.*)$/.exec(line.text)?.[1]
    // "Tip: use cold butter" can be one of the steps, or a remark between them.
    const isRemark = textAfterLabel !== undefined && (named === 'notes' || named === 'equipment')
    const isLabelled = isRemark || (textAfterLabel !== undefined && named === 'steps')
    const isWithin = isLabelled && line.isItem && section !== null && section !== 'ingredients'
    const goesOn = isStepLike(next) || ((isList || sections.steps.length === 0) && next?.isItem)
    if (isRemark && !isWithin && (section === 'ingredients' || (section === 'steps' && goesOn))) {
      sections[named].push(textAfterLabel)
      continue
    }
    if (named && !isPart && !isWithin) {
      // After the ingredients, "What you need" lists tools.
      const isForTools: boolean = named === 'ingredients' && sections.ingredients.length > 0
      section = isForTools && /\bneed\b/i.test(line.text) ? 'equipment' : named
      isList = false
      if (section === 'ingredients') {
        foods = null
        listStarts.push(sections.ingredients.length)
      }
      level = line.heading ?? titleLevel
      group = null
      before = null
      const servings = servingsIn(line.text) ?? SERVINGS_IN_HEADING.exec(line.text)?.[1]
      if (servings) sections.servings = servings
      if (textAfterLabel && section === 'ingredients') {
        sections.ingredients.push(
          ...splitIngredients(textAfterLabel).map((text) => ({ text, group })),
        )
      } else if (textAfterLabel) sections[section as 'steps'].push(textAfterLabel)
      continue
    }
    if (section === 'steps' && sections.ingredients.length > 0)
      foods ??= createFoodFinder(sections.ingredients)
    const food = section === 'steps' ? foods?.kindOf(line, sections.steps.length + 1) : null
    // After the tools, another list with a name is probably the page's navigation.
    const isBelowTools: boolean = section === 'equipment' && sections.equipment.length > 0
    if (isBelowTools && groupIn(line) === null && nameAboveList(line, next) !== null) section = null
    if (food === 'other') otherFoods.push({ text: line.text, group: null })
    if (section === null || line.text === '' || food) {
      before = null
      continue
    }
    const isServings = section === 'steps' && isServingsFact(line.text)
    const isTime = (section === 'steps' || section === 'ingredients') && isTimeFact(line.text)
    if (isServings || isTime) {
      // Below the steps of a web page, a time can be about another dish.
      if (isServings || sections.steps.length === 0) sections.facts.push(line.text)
      continue
    }
    if (section === 'ingredients' && isRemarkBelowFoods(line, before)) {
      sections.notes.push(line.text)
      continue
    }
    const isAboveList = section === 'ingredients' && (isList || sections.ingredients.length === 0)
    const isPartName =
      section === 'ingredients' && (namesApart.has(line) || isNameOfPart(line, next))
    const nameAbove = isAboveList ? nameAboveList(line, next) : null
    const name = groupIn(line) ?? (isPartName ? line.text : nameAbove)
    // "- Onions" below the indented foods of "- Salsa"
    if (line.isItem && !line.isIndented && before?.isIndented) group = null
    // Text below a list of steps is usually about something else, but "2. Make the sauce:" has its
    // steps below it.
    isSpread ||=
      section === 'steps' && !line.isItem && sections.steps.at(-1)?.endsWith(':') === true
    isList = !isSpread && (isList || (line.isItem && sections.steps.length === 0))
    const isBelowList = isList && !line.isItem && before === null && line.heading === null
    if (line.isItem) isUnrelated = false
    const isMoreFood = section === 'ingredients' && isTyped(line)
    if (isBelowList && !line.isIndented && !isMoreFood) {
      // An instruction right below the list is another step. Below unrelated text, it isn't.
      isUnrelated ||= section !== 'steps' || !isCookingInstruction(line, foods)
      if (isUnrelated && name === null) continue
    }
    // A heading at the level of "Method" or above usually begins a new subject.
    const isStepName = STEP_LABEL.test(line.text) || hasTemperatureOrTime(line.text)
    const isOther = line.heading !== null && !isStepName && level > 0 && line.heading <= level
    if (
      (endsRecipe(line) && !isPart) ||
      (isOther && section !== 'ingredients' && !isStepHeading(line, next, isForeign ? foods : null))
    )
      section = null
    else if (section === 'ingredients') {
      const above = before?.text ?? ''
      // "12" and "servings" can be on two lines.
      const text = isCount(line, next) ? `${line.text} ${next?.text}` : line.text
      const servings = servingsIn(text)
      // "2 portions of rice" is an ingredient.
      const isOnlyServings =
        servings === text.replace(/^\((.*)\)$/, '$1').replace(/ (?:as|als|en|come) .*$/, '') ||
        SERVINGS_LABEL.test(line.text)
      if (isOnlyServings) sections.servings ??= servings ?? undefined
      else if (name !== null) group = name
      else
        addIngredient(sections.ingredients, {
          line,
          group,
          above: isCommaList ? above.replace(/,$/, '') : above,
        })
    } else if (
      (line.heading === null && groupIn(line) === null) ||
      hasTemperatureOrTime(line.text)
    ) {
      addText(sections[section as 'steps'], line, before)
      // Foods listed between two steps are ingredients. After the last step, such lines are nutrition facts.
      if (section === 'steps' && countKitchenVerbs(line.text) > 0)
        sections.ingredients.push(...otherFoods.splice(0))
    } else if (section === 'steps' && isCompletedByNext(line, next))
      sections.steps.push(`${line.text}:`)
    before = line
  }
  const lists = listStarts.map((start, index) =>
    sections.ingredients.slice(start, listStarts[index + 1]),
  )
  const ingredients = joinAmountsWithFoods(
    keepLastOfRepeatedLists(lists).slice(0, MAX_INGREDIENT_LINES),
  )
  return { ...sections, ingredients }
}

/** Many pages show their ingredients twice. Keeps the last list, which is usually right above the method. */
function keepLastOfRepeatedLists(lists: readonly FoundIngredient[][]): FoundIngredient[] {
  const lastList = new Map(lists.flatMap((list) => list.map(({ text }) => [text, list])))
  const comesAgain = (list: FoundIngredient[]) =>
    2 * list.filter(({ text }) => lastList.get(text) !== list).length > list.length
  return lists.filter((list) => !comesAgain(list)).flat()
}

/**
 * Whether the page lists foods that are missing from the recipe, somewhere between its first ingredient and its last
 * step.
 */
export function hasOtherFoods(lines: readonly TextLine[], recipe: FoundRecipe): boolean {
  const [food, step = ''] = [recipe.ingredients[0]?.text, recipe.steps.at(-1)]
  const end = lines.findLastIndex(({ text }) => text !== '' && step.endsWith(text))
  const above = lines.slice(0, end + 1)
  const start = above.findLastIndex(({ text }) => text !== '' && food?.includes(text))
  const foods = createFoodFinder(recipe.ingredients)
  return above.slice(start).some((line) => foods.kindOf(line) === 'other')
}

/** Splits "1 cup butter, softened, 2 eggs, salt" into its ingredients. */
function splitIngredients(list: string): string[] {
  return list.split(
    /[,;]\s+(?!(?:at|for|cut|plus|or)\s|(?:\p{L}+ly )?\p{L}{3,}ed(?:[,;]|$|\s(?:and|or)\s))/iu,
  )
}

/** True for "Filling" above "100 g sugar", and for "- Salsa" above indented items. */
const isNameOfPart = (line: TextLine, next: TextLine | undefined) =>
  next !== undefined &&
  ((isPartOfDish(line.text) && readAmount(next.text) !== null) ||
    (line.isItem && !line.isIndented && next.isItem && next.isIndented === true)) &&
  readAmount(line.text) === null

/**
 * Finds names such as "Levain" and "Dough", each right below an empty line and right above an amount. If the ingredients
 * don't begin with such a line, or if there is only one, it is an ingredient such as "Butter".
 */
function findNamesApart(lines: readonly TextLine[]): ReadonlySet<TextLine> {
  const hasAmount = (at: number) => readAmount(lines[at]?.text ?? '') !== null
  const names = lines.filter(
    (line, at) =>
      lines[at - 1]?.text === '' &&
      line.text !== '' &&
      isTyped(line) &&
      !line.isItem &&
      !hasAmount(at) &&
      hasAmount(at + 1),
  )
  const first = lines.findIndex((_, at) => hasAmount(at))
  return new Set(names.length > 1 && names[0] === lines[first - 1] ? names : [])
}

/** Finds names such as "Dough" or "Optional". */
function nameAboveList({ text, isItem }: TextLine, next: TextLine | undefined): string | null {
  const isName = !isItem && text.length <= MAX_HEADING_LENGTH && !/[\d,]|[.!?]$/.test(text)
  return isName && next?.isItem ? text : null
}

/** "To serve" and "Filling" can be the heading of more ingredients or of the first steps. The next line tells which. */
const isMethodHeading = (line: TextLine, next: TextLine | undefined) =>
  line.heading !== null && !endsRecipe(line) && isStepLike(next)

/**
 * Heading levels on web pages are unreliable, so the words of this heading and the next line tell whether it belongs to
 * the method.
 */
function isStepHeading(
  { text, heading }: TextLine,
  next: TextLine | undefined,
  foods: FoodFinder | null,
): boolean {
  if ((heading ?? 0) < PAGE_HEADING || next === undefined) return false
  return (
    beginsWithInstruction(text) ||
    isStepLike(next) ||
    foods?.areUsedIn(next.text) ||
    (next.isItem && /\p{Ll}[.!]$/u.test(next.text))
  )
}

/** Whether the next line completes this heading, as in "Boil the eggs" above "Six and a half minutes." */
const isCompletedByNext = ({ text }: TextLine, next: TextLine | undefined) =>
  /\S \S+ \S/.test(text) &&
  next?.heading === null &&
  countKitchenVerbs(text) > 0 &&
  countKitchenVerbs(next.text) === 0

/** Ends between two words, so that "peeled" isn't cut to "peel", which is an instruction. */
const STEP_START = new RegExp(`^.{0,${MIN_STEP_LENGTH}}(?!\\p{L})`, 'u')

/** Whether the line is a sentence with a kitchen verb near its start, such as "Whisk the eggs and the sugar". */
function isStepLike(line: TextLine | undefined): boolean {
  const isSentence =
    line !== undefined && (line.text.length >= MIN_STEP_LENGTH || /[.!]$/.test(line.text))
  const [start = ''] = STEP_START.exec(line?.text ?? '') ?? []
  return isSentence && line.heading === null && countKitchenVerbs(start) > 0
}

/** True for "The next day, bake it.", but not for "I bake it every week." or "Put the bins out." */
const isCookingInstruction = (line: TextLine, foods: FoodFinder | null = null) =>
  foods?.areUsedIn(line.text) ||
  (/[.!]$/.test(line.text) &&
    !STORY_WORDS.test(line.text) &&
    (hasTemperatureOrTime(line.text) || (isStepLike(line) && isCooking(line.text))))

/** The name of a group of ingredients or steps, if the line is a heading or reads like "For the sauce:". */
export function groupIn({ text, heading, isItem }: TextLine): string | null {
  const isGroup =
    heading !== null ||
    (!isItem && text.length <= MAX_HEADING_LENGTH && (/:$/.test(text) || isForPart(text)))
  return isGroup ? partName(text) : null
}

/** True for "From Ada’s hens." apart from the ingredients that somebody typed. On web pages, it could be anything. */
const isRemarkBelowFoods = (line: TextLine, before: TextLine | null) =>
  isTyped(line) && !line.isItem && before === null && /\S \S+ .*[.!?]$/.test(line.text)

/** A line that ends like this continues on the next line. */
const CONTINUES = /(?:,|\b(?:and|or|for|of|the|with|a|to|in|plus|into|then|until))$/i
/** Only after these words can an amount continue the line above: "400 g flour, plus" */
const CONTINUES_WITH_AMOUNT = /\b(?:and|or|of|plus)$/i
/** A line that begins like this continues the line above. */
const CONTINUED = /^(?:and|or|for|of|with|to|in|into|then|until|till?)\b/

const joined = (line: string, more: string) =>
  line.length > MAX_JOINED_LENGTH ? line : line + more

function addIngredient(
  all: FoundIngredient[],
  {
    line: { text, isItem, isRest },
    group,
    above,
  }: { line: TextLine; group: string | null; above: string },
) {
  const last = all.at(-1)
  const isBroken =
    !isItem &&
    CONTINUES.test(above) &&
    (CONTINUES_WITH_AMOUNT.test(above) || readAmount(text) === null)
  // "2 eggs", with "at room temperature" in smaller letters below
  const isRemark = isRest && !/^[\d\p{No}]/u.test(text) && readAmount(last?.text ?? '')
  if (last && isBroken) last.text = joined(last.text, ` ${text}`)
  else if (last && isRemark) last.text = joined(last.text, `, ${text}`)
  else all.push({ text, group })
}

function addText(
  all: string[],
  { text, isItem, isIndented }: TextLine,
  before: TextLine | null,
): void {
  const last = all.at(-1)
  // An instruction is probably a step of its own. So is any line below a short one, or if all steps are in lower case.
  const isOwnStep =
    beginsWithInstruction(text) ||
    /^\p{Ll}/u.test(last ?? '') ||
    (before?.text.length ?? 0) < MIN_STEP_LENGTH
  const isBroken =
    before &&
    !/[.!?:;]$/.test(before.text) &&
    /^[\p{Ll}\d(°½¼¾]/u.test(text) &&
    (CONTINUES.test(before.text) || CONTINUED.test(text) || !isOwnStep)
  if (last && !isItem && (isBroken || isIndented || before?.isItem))
    all[all.length - 1] = joined(last, ` ${text}`)
  else all.push(text)
}
