import { containsWholeWords } from '@fendles/core/ids/textFolding'
import { createFoodFinder } from './createFoodFinder'
import {
  beginsWithServings,
  isAboutDish,
  isTimeFact,
  readDishFacts,
  withoutServings,
} from './dishFacts'
import { type FoundIngredient, type FoundRecipe, limitRecipe, MAX_RECIPES } from './foundRecipe'
import { countKitchenVerbs, isCooking } from './kitchenWords'
import { minutesIn } from './minutesIn'
import { isForPart, isPartOfCake, isPartOfDish, partName } from './partNames'
import { isStepLike, readSections } from './readSections'
import { isAside, MAX_HEADING_LENGTH, sectionOf } from './sectionOf'
import { joinStepNames, removeStepNumber } from './splitSteps'
import { isTyped, PAGE_HEADING, type TextLine } from './textLines'

/** How many lines above the ingredients may belong to the dish if its name isn't a heading. */
const MAX_LINES_ABOVE = 8
const MAX_LISTS = 20
const MIN_WORD_LENGTH = 5
/** A text with more lists of ingredients is probably a collection of dishes. */
const MAX_PARTS = 4
/** Two versions of a dish share at least this part of their foods. */
const MIN_SHARED_PART = 0.7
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
    const recipe = limitRecipe({ ...headOf(above, { isFirst, facts, recipeText }), ...read })
    const [from, to] = [above[0] ?? lines[start], lines[end - 1]]
    return recipe && from && to ? [{ recipe, from, to }] : []
  })
  return mergeParts(all, lines)
}

/** Merges parts such as "For the frosting", with their own ingredients and steps, into the dish above. */
function mergeParts(all: readonly RecipeInLines[], lines: readonly TextLine[]): RecipeInLines[] {
  const dishes: RecipeInLines[] = []
  // "Butter icing" belongs to the only cake of a note. In a cookbook, it can be a recipe of its own.
  const isOneDish = all.filter(({ from }) => !isPartOfCake(from.text)).length === 1
  const isPartName = isOneDish ? isPartOfCake : isPartOfDish
  for (const one of all) {
    const dish = dishes.at(-1)
    const name = one.from.text
    const isPart =
      dish &&
      (isPartName(name) ||
        (all.length <= MAX_PARTS && isBelowDish(one, dish, lines)) ||
        isIngredientOf(name, dish.recipe.ingredients) ||
        (all.length === 2 && isMadeFor(one, dish)))
    if (!isPart) {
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
 * Whether somebody typed the name of a part as a smaller heading below the dish, such as "## Caramel" below "# Apple
 * cake". If it has most of the dish's foods, it is another version of the dish.
 */
function isBelowDish(
  part: RecipeInLines,
  dish: RecipeInLines,
  lines: readonly TextLine[],
): boolean {
  const [{ from }, { ingredients }] = [part, dish.recipe]
  const isSmaller = dish.from.heading !== null && (from.heading ?? 0) > dish.from.heading
  if (!isTyped(from) || !isSmaller || sectionOf(from) !== null || isAside(from)) return false
  // Below "# My recipes", the first dish has such a heading too.
  const next = lines
    .slice(lines.indexOf(dish.from) + 1)
    .find((line) =>
      line.heading === from.heading ? sectionOf(line) === null : sectionOf(line) === 'steps',
    )
  const shared = createFoodFinder(ingredients).countIn(textOf(part.recipe.ingredients))
  return (
    next !== undefined &&
    sectionOf(next) === 'steps' &&
    shared < MIN_SHARED_PART * ingredients.length
  )
}

const textOf = (foods: readonly FoundIngredient[]) => foods.map(({ text }) => text).join('\n')

/**
 * Whether a name such as "Vinaigrette (makes 1 cup)" is among the ingredients of the dish above, as "vinaigrette" or
 * "Vinaigrette (recipe follows)".
 */
export const isIngredientOf = (name: string, foods: readonly { text: string }[]) =>
  foods.some(
    ({ text }) =>
      text.startsWith(`${nameAlone(name)} (`) || text.toLowerCase() === name.toLowerCase(),
  )

/**
 * Whether a tadka says "Pour over the dal", which is the dish above. Other dishes of a dinner mention each other too:
 * "Roast the potatoes below the chicken", "Pour the curry over the rice".
 */
function isMadeFor(part: RecipeInLines, dish: RecipeInLines): boolean {
  if (part.recipe.ingredients.length > dish.recipe.ingredients.length) return false
  const name = nameAlone(dish.from.text) || dish.from.text
  return part.recipe.steps.some(
    (step) =>
      // "Serve over rice" can be about another dish.
      !/\bserve/i.test(step) &&
      (containsWholeWords(step, `over ${name}`) || containsWholeWords(step, `over the ${name}`)),
  )
}

const nameAlone = (name: string) => name.replace(/\s?[(:].*$/, '')

/** Finds the name of a dish that begins with a part: "Carrot cake" above "For the cake". */
function headingAbove(lines: readonly TextLine[], start: TextLine): string | null {
  const above = lines.slice(0, lines.indexOf(start)).findLast(({ text }) => text !== '')
  return above && above.heading !== null ? above.text : null
}

const inGroup = ({ ingredients }: FoundRecipe, name: string) =>
  ingredients.map(({ text, group }) => ({ text, group: group ?? partName(nameAlone(name)) }))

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
  const isFirst = previousStart === -1
  // The steps of the first dish can be above its ingredients.
  const names = above.filter((line) => line.heading && !(isFirst && sectionOf(line) === 'steps'))
  // "Description", between the name and "Ingredients", is a heading of the same level as the latter.
  const level = Math.min(lines[start]?.heading ?? PAGE_HEADING, PAGE_HEADING)
  const larger = names.filter(({ heading }) => Number(heading) < level)
  const levelsBelow = new Set(lines.slice(start).map(({ heading }) => heading))
  // "So easy to make!" and "Yields: 12" aren't names. "Best brownies ever!" is one, if more dishes follow.
  const isDish = ({ text, heading }: TextLine) =>
    !beginsWithServings(text) &&
    !isTimeFact(text) &&
    (!/[.!?]$/.test(text) || levelsBelow.has(heading))
  const name = larger.findLast(isDish) ?? larger.at(-1) ?? names.at(-1)
  // Everything between the name and the ingredients is the author's introduction, however long.
  const isDishName = name !== undefined && sectionOf(name) === null
  // A sentence such as "Perfect to sear before serving!" also describes the dish below its name.
  const isAboutCooking = (line: TextLine) =>
    (isDishName ? line.isItem : isStep(line)) && countKitchenVerbs(line.text) > 0
  const introduction = name ? above.slice(above.indexOf(name)) : []
  if (name && (isFirst || !introduction.some(isAboutCooking))) return introduction
  const begins = isFirst
    ? endOfIntroduction(above)
    : Math.max(endOfDishAbove(above), above.length - MAX_LINES_ABOVE)
  const first = above.findIndex(({ text }, index) => index >= begins && text !== '')
  return first === -1 ? [] : above.slice(first)
}

/**
 * Sentences above the first dish are an introduction, unless the only possible name is "Best brownies ever!" or, in a
 * typed text, its first line.
 */
function endOfIntroduction(above: readonly TextLine[]): number {
  const end = Math.max(above.findLastIndex(endsAbove) + 1, above.length - MAX_LINES_ABOVE)
  const first = above.findIndex(({ text }) => text !== '')
  const name = above[first]
  const isFirstName =
    name !== undefined &&
    (isTyped(name)
      ? name.text.length <= MAX_HEADING_LENGTH && sectionOf(name) === null
      : name.text.endsWith('!') && above.length <= MAX_LINES_ABOVE)
  return isFirstName && (isTyped(name) || !above.slice(end).some(isName)) ? first : end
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
  const firstStep = end
  while (above[end]?.text) end++
  // There is no empty line between the steps and the name.
  if (name < end && isBelowHeading) return name > firstStep ? name : end
  if (name < end) return last + 1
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
  {
    isFirst,
    facts: more,
    recipeText,
  }: { isFirst: boolean; facts: readonly string[]; recipeText: string },
): Partial<FoundRecipe> {
  const lines = above.filter(({ text }) => text !== '')
  const texts = lines.map(({ text }) => text)
  // "Hi Tom," and "here is the recipe:" come before the name.
  const isName = ({ text }: TextLine) => !/[,:]$/.test(text)
  const names = (lines.some(isName) ? lines.filter(isName) : lines)
    .map(({ text, heading }) => ({ name: withoutServings(text), text, heading }))
    .filter(
      ({ name, heading }) =>
        !isAboutDish(name) &&
        !/https?:\/\//.test(name) &&
        (heading !== null || !/\p{Ll}{3}[.!?]\s/u.test(name)),
    )
  const isMarked = above[0]?.heading !== null
  // In a recipe copied from a page, "Print" and "5 from 8 votes" can come before the name, and a sentence such as "A
  // Belgian stew with beer." or "Keywords: stew, beer" after it.
  const words = recipeText.toLowerCase()
  const isAboutFoods = ({ name, text }: (typeof names)[number]) =>
    !/\.$|:\s/.test(text) &&
    name
      .toLowerCase()
      .split(/\P{L}+/u)
      .some((word) => word.length >= MIN_WORD_LENGTH && words.includes(word))
  const { name } =
    (isFirst && !isMarked ? names.at(-1) : (!isMarked && names.find(isAboutFoods)) || names[0]) ??
    {}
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
