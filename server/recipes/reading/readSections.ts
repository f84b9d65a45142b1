import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { groupBy } from '@fendles/core/values/groupBy'
import { isAmount } from './amountLines'
import { createFoodFinder, type FoodFinder } from './createFoodFinder'
import { EATERS, isServingsFact, isTimeFact, servingsIn } from './dishFacts'
import { findToolsInSteps } from './findToolsInSteps'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'
import { isLabel } from './isLabel'
import { joinAmountsWithFoods } from './joinAmountsWithFoods'
import { addIngredient, addText } from './joinBrokenLines'
import {
  beginsWithInstruction,
  countKitchenVerbs,
  hasTemperatureOrTime,
  isCooking,
  isInstruction,
  isSoldAsFood,
  STORY_WORDS,
} from './kitchenWords'
import { removeRepeatedLists } from './mergeSameDishes'
import {
  findPartNames,
  findPartNamesInSteps,
  isFoodOfPart,
  isForPart,
  isPartOfDish,
  partName,
} from './partNames'
import { GERMAN_PARTS, SERVES, STEP } from './recipeWords'
import {
  endsRecipe,
  isAside,
  MAX_HEADING_LENGTH,
  SERVE_WITH,
  type Section,
  sectionOf,
} from './sectionOf'
import { splitIngredients } from './splitFoods'
import { isRemark, isTyped, type TextLine } from './textLines'

/** Labels such as "Metric" or "2x", above copies of the same ingredient list in other units or for more servings. */
const SYSTEMS =
  /^(?:(?:metric|imperial|us customary|cups|grams|us|units?|scale|[\d/½]+x|measurements?)[\s|/:–-]*)+$/i
/** A shorter line without a full stop may be the name of a part of the dish or of another dish, not a step. */
const MIN_STEP_LENGTH = 25
/** A line that comes again less often may be one of the steps. */
const MIN_CREDITS = 3
/** "Photos by Ann Lee", but not "Stretch and fold", which bakers repeat */
const FULL_NAME_AT_END = /^[^.:!]*\p{Lu}\p{Ll}[\p{L}'’-]* \p{Lu}\p{Ll}[\p{L}'’-]*$/u
/** More than a recipe keeps, because one ingredient can take several lines. */
const MAX_INGREDIENT_LINES = 2000
/** How far below a line to look for the next text. */
const MAX_LINES_BETWEEN = 12
/**
 * A text with fewer kitchen verbs is taken to be in an unknown language. A heading then belongs to the method if the
 * next line mentions an ingredient.
 */
const MIN_KITCHEN_VERBS = 3

/** "#dinner #winter", "Follow @ann for more", and other texts about the page rather than the dish. */
const ABOUT_POST =
  /^(?:follow\b.*@\S|[#@][^\s#]+(?:\s+[#@][^\s#]+)*$|advertisement\b|(?:print|pin|save) (?:this )?recipe$|(?:buy|shop) (?:now|ingredients)\b|(?:sign up|subscribe)\b|photo(?:graph[sy]?)?(?: credit| by)|reprinted\b|recipe courtesy\b|\d+ seconds? of\b|keywords?\b|(?:rating|difficulty|bewertung|schwierigkeitsgrad|difficulté)\s?:|serving size\b|©|.{0,50}\bcook(?:ing)? mode|keep screen (?:awake|on)$)/i

/** "Serves", with or without a number after it. */
const SERVINGS_LABEL = new RegExp(String.raw`^(?:${SERVES})(?:\s?:|$|\s+\d)`, 'i')
/** "Ingredients for 12 muffins" */
const SERVINGS_IN_HEADING = /\s(?:for|für|pour|para|per)\s(\d+\s(?!min)\p{L}[^:()]*)/iu
const PART_IN_HEADING = new RegExp(` (${GERMAN_PARTS}):?$`, 'iu')
/** "Ingredients for the sauce", "Ingredients (sauce)" */
const FOR_PART_IN_HEADING =
  /(?:\s(?:for|für|pour|para|per)\s(?:(?:the|den|die|das|l[aeo]s?|el|il)\s)?|\()([^\d:()]+)\)?:?$/iu
const STEP_LABEL = new RegExp(String.raw`^(?:${STEP})\s*\d`, 'iu')

type Sections = Pick<FoundRecipe, 'ingredients' | 'steps' | 'equipment' | 'notes'> & {
  servings?: string
  /** Lines such as "Prep time: 15 min" among the ingredients or above the first step. */
  facts: string[]
}

/** Sorts the lines of a recipe into its sections. Reads them one after the other, and skips texts about the page. */
export function readSections(all: readonly TextLine[], titleLevel = 0): Sections {
  const lines = withoutPhotoCredits(all.filter(({ text }) => !ABOUT_POST.test(text)))
  const isForeign = countKitchenVerbs(lines.map(({ text }) => text).join(' ')) < MIN_KITCHEN_VERBS
  const partNames = findPartNames(lines)
  const partNamesInSteps = findPartNamesInSteps(lines)
  // "200 g flour," above "3 eggs," and "salt"
  const isCommaList = lines.some(
    ({ text }, at) => text.endsWith(',') && readAmount(lines[at + 1]?.text ?? '') !== null,
  )
  const isInParts =
    lines.filter((line) => isTyped(line) && sectionOf(line) === 'ingredients').length > 1
  const sections: Sections = { ingredients: [], steps: [], equipment: [], notes: [], facts: [] }
  /** Where in `sections.ingredients` each list begins. */
  const listStarts: number[] = []
  /** The names of the parts in the ingredient list, in lower case. */
  const listedParts = new Set<string>()
  /** Foods that were listed between the steps. */
  const otherFoods: FoundIngredient[] = []
  let section: Section | null = null
  /** The level of the section's heading. */
  let level = 0
  let group: string | null = null
  /** The line above, if it belongs to the same section. */
  let before: TextLine | null = null
  let isList = false
  /** Whether the steps have names such as "2. Make the sauce:", with text below them. */
  let isSpread = false
  let isUnrelated = false
  /** What somebody typed before the first step. */
  let mark: TextLine['mark']
  /** Whether the ingredients are listed in several systems of units. */
  let isInSystems = false
  /** Finds the ingredients in the steps. */
  let foods: FoodFinder | null = null

  const isBelowFoods = () => section === 'ingredients' && sections.ingredients.length > 0
  const isPart = (line: TextLine, next: TextLine | undefined) =>
    isBelowFoods() && SERVE_WITH.test(line.text) && readAmount(next?.text ?? '') !== null

  /** Begins a section if this is its heading. Returns false for all other lines. */
  function readHeading(line: TextLine, next: TextLine | undefined): boolean {
    const mayBeMethod =
      isBelowFoods() || (section === 'equipment' && sections.ingredients.length > 0)
    // In some recipes, the steps follow the ingredients without a heading.
    if (mayBeMethod && isCookingInstruction(line) && isStepLike(next)) section = 'steps'
    const named = sectionOf(line) ?? (mayBeMethod && isMethodHeading(line, next) ? 'steps' : null)
    if (!named || isPart(line, next)) return false
    // "Ingredients: flour, water, salt", but not "Ingredients: 9"
    const after = /:\s*(\S.*)$/.exec(line.text)?.[1] ?? ''
    const textAfterLabel = /\p{L}/u.test(after) ? after : null
    if (textAfterLabel && named !== 'ingredients') {
      // "Tip: use cold butter" can be one of the steps, or a remark between them.
      if (line.isItem && section !== null && section !== 'ingredients') return false
      const goesOn = isStepLike(next) || ((isList || sections.steps.length === 0) && next?.isItem)
      const isBetween = section === 'ingredients' || (section === 'steps' && goesOn)
      if (named !== 'steps' && isBetween) {
        sections[named].push(textAfterLabel)
        return true
      }
    }
    // "### Preparation" below "## Directions" only names a part of the method.
    const isPartOfSection = named === section && level > 0 && (line.heading ?? 0) > level
    if (!isPartOfSection) level = line.heading ?? titleLevel
    section = named
    // Below the ingredients, "What you need" and "You'll also need" can be above tools or more foods.
    if (sections.ingredients.length > 0 && /\bneed\b/i.test(line.text))
      section = next && isFood(next) ? 'ingredients' : 'equipment'
    isList = false
    // "Zutaten Teig", or "Ingredients for the sauce" above one of several lists
    const part = isInParts ? FOR_PART_IN_HEADING.exec(line.text) : null
    const name = (part ?? PART_IN_HEADING.exec(line.text))?.[1]
    const isSystem = name !== undefined && SYSTEMS.test(name)
    isInSystems ||= isSystem
    group = name === undefined || isSystem ? null : partName(name)
    before = null
    // "Method: bake for 45 to 55 minutes" isn't about servings.
    const [label = ''] = named === 'ingredients' ? [line.text] : line.text.split(':', 1)
    const servings = servingsIn(label) ?? SERVINGS_IN_HEADING.exec(label)?.[1]
    if (servings) sections.servings = servings
    if (section === 'ingredients') {
      foods = null
      listStarts.push(sections.ingredients.length)
      const listed = textAfterLabel ? splitIngredients(textAfterLabel) : []
      sections.ingredients.push(...listed.map((text) => ({ text, group })))
    } else if (textAfterLabel) sections[section].push(textAfterLabel)
    return true
  }

  /** Reads a part that somebody typed between or below the steps, such as "Crumble" above "100 g flour". */
  function readPartInSteps(line: TextLine): boolean {
    if (section !== 'steps' || line.text === '') return false
    if (group !== null && isFoodOfPart(line)) sections.ingredients.push({ text: line.text, group })
    else {
      const name = partName(line.text)
      // The method can repeat a part of the ingredient list.
      const isNew = partNamesInSteps.has(line) && !listedParts.has(name.toLowerCase())
      group = isNew ? name : null
      // The text below the part's foods says what to do with them.
      if (isNew) isList = false
    }
    if (group === null) return false
    // Text right below the foods is another step, and doesn't continue the item above.
    before = { ...line, isItem: false }
    return true
  }

  /** Reads a food that is listed between two steps. Returns false for all other lines. */
  function readFoodInSteps(line: TextLine): boolean {
    if (section !== 'steps') return false
    // Steps above all ingredients can't repeat them, so `foods` doesn't exist yet.
    if (sections.ingredients.length > 0) foods ??= createFoodFinder(sections.ingredients)
    const food = foods?.kindOf(line, sections.steps.length + 1)
    const isTypedAgain = food === 'listed' && isTyped(line)
    // "2 tbsp water" right below a typed step is a step too.
    if (!food || (isTypedAgain && before !== null)) return false
    // Somebody who types "½ cup sugar" between two steps means more of it than the list says.
    const isMore = isTypedAgain && foods?.has(line.text) === false
    if (food === 'other' || isMore) otherFoods.push({ text: line.text, group: null })
    return true
  }

  /** After the tools, another list with a name is probably the page's navigation. */
  const isBelowTools = (line: TextLine, next: TextLine | undefined) =>
    section === 'equipment' &&
    sections.equipment.length > 0 &&
    groupIn(line) === null &&
    nameAboveList(line, next) !== null

  /** Reads servings, times and remarks that are between the ingredients or steps. Returns false for all other lines. */
  function readFact(line: TextLine): boolean {
    if (VIDEO.test(line.text)) return true
    const isServings = section === 'steps' && isServingsFact(line.text)
    const isTime = (section === 'steps' || section === 'ingredients') && isTimeFact(line.text)
    if (isServings || isTime) {
      // Below the steps of a web page, a time can be about another dish.
      if (isServings || sections.steps.length === 0) sections.facts.push(line.text)
      return true
    }
    const isNote =
      section === 'ingredients'
        ? isRemark(line) || isRemarkBelowFoods(line, before)
        : section === 'steps' && isRemarkBelowStep(line, before)
    if (isNote) sections.notes.push(line.text.replace(/^\((.*)\)\.?$/, '$1'))
    return isNote
  }

  function nameOfGroup(line: TextLine, next: TextLine | undefined): string | null {
    if (section !== 'ingredients') return groupIn(line)
    // "Sauce" within a list can be an ingredient without an amount.
    const isKnownName =
      isPartOfDish(line.text) &&
      ((before === null && !line.isItem) ||
        !isSoldAsFood(line.text) ||
        readAmount(next?.text ?? '') !== null)
    // "- Salsa", but not "- 2 onions", above indented items
    const isAboveIndented =
      line.isItem &&
      !line.isIndented &&
      next?.isItem &&
      next.isIndented &&
      readAmount(line.text) === null
    if (line.isName || isKnownName || partNames.has(line) || isAboveIndented)
      return partName(line.text)
    // "¾ tsp salt" above "2 eggs, 1 egg yolk" isn't the name of a part.
    const isAboveList = isList || sections.ingredients.length === 0
    return groupIn(line) ?? (isAboveList ? nameAboveList(line, next) : null)
  }

  /** Text below a list is usually about something else, but "2. Make the sauce:" has its steps below it. */
  function isUnrelatedBelowList(line: TextLine): boolean {
    isSpread ||=
      section === 'steps' && !line.isItem && sections.steps.at(-1)?.endsWith(':') === true
    isList = !isSpread && (isList || (line.isItem && sections.steps.length === 0))
    if (line.isItem) isUnrelated = false
    const isBelowList = isList && !line.isItem && before === null && line.heading === null
    // "20 min at 160°" below a typed list of steps is one of them.
    const isMore = isTyped(line) && (section === 'ingredients' || hasTemperatureOrTime(line.text))
    if (!isBelowList || line.isIndented || isMore) return false
    // An instruction right below the list is another step. Below unrelated text, it isn't.
    isUnrelated ||= section !== 'steps' || !isCookingInstruction(line, foods)
    return isUnrelated
  }

  function isEnd(line: TextLine, next: TextLine | undefined): boolean {
    if (endsRecipe(line) && !isPart(line, next)) return true
    // A heading at the level of "Method" or above usually begins a new subject.
    const isStepName = STEP_LABEL.test(line.text) || hasTemperatureOrTime(line.text)
    const isOther = line.heading !== null && !isStepName && level > 0 && line.heading <= level
    // "- Use less sugar" below "How to improve" isn't a step if the others have numbers.
    const isOtherList =
      mark === 'number' && next?.mark === 'bullet' && countKitchenVerbs(line.text) === 0
    return (
      isOther &&
      section !== 'ingredients' &&
      (isOtherList || !isStepHeading(line, next, isForeign ? foods : null))
    )
  }

  function readFood(line: TextLine, next: TextLine | undefined, name: string | null): void {
    // "12" and "servings" can be on two lines.
    const text = isCount(line, next) ? `${line.text} ${next?.text}` : line.text
    const servings = servingsIn(text)
    // Below "For 4 people", pages have a field with a "4", right above the amount of the first food.
    const isField =
      sections.ingredients.length === 0 &&
      /^\d+$/.test(line.text) &&
      /^\d/.test(next?.text ?? '') &&
      sections.servings?.includes(line.text)
    // "2 portions of rice" is an ingredient.
    const isOnlyServings =
      isField ||
      servings === text.replace(/^\((.*)\)$/, '$1').replace(/ (?:as|als|en|come) .*$/, '') ||
      // "Original recipe yields 6 servings"
      (/^\p{L}.*\s(?:makes|serves|yields)\s/iu.test(text) && text.endsWith(servings ?? '\n')) ||
      SERVINGS_LABEL.test(line.text)
    const above = before?.text ?? ''
    if (isOnlyServings) sections.servings ??= servings ?? undefined
    else if (name !== null) {
      group = name
      listedParts.add(name.toLowerCase())
    } else
      addIngredient(sections.ingredients, {
        line,
        group,
        above: isCommaList ? above.replace(/,$/, '') : above,
      })
  }

  function readText(line: TextLine, next: TextLine | undefined): void {
    if (groupIn(line) === null || hasTemperatureOrTime(line.text)) {
      addText(sections[section as 'steps'], line, before)
      if (section === 'steps') mark ??= line.mark
      // Foods listed between two steps are ingredients. After the last step, such lines are nutrition facts.
      if (section === 'steps' && countKitchenVerbs(line.text) > 0)
        sections.ingredients.push(...otherFoods.splice(0))
    } else if (section === 'steps' && isCompletedByNext(line, next))
      sections.steps.push(`${line.text}:`)
  }

  function readLine(line: TextLine, next: TextLine | undefined): void {
    if (readHeading(line, next) || readPartInSteps(line)) return
    if (isBelowTools(line, next)) section = null
    if (readFoodInSteps(line) || section === null || line.text === '') {
      before = null
      return
    }
    if (readFact(line)) return
    const name = nameOfGroup(line, next)
    // "- Onions" below the indented foods of "- Salsa"
    if (line.isItem && !line.isIndented && before?.isIndented) group = null
    if (isUnrelatedBelowList(line) && name === null) return
    if (isEnd(line, next)) section = null
    else if (section === 'ingredients') readFood(line, next, name)
    else readText(line, next)
    before = line
  }

  for (const [at, line] of lines.entries()) {
    const isShort = line.text.length <= MAX_HEADING_LENGTH
    if (section === 'ingredients' && isShort && SYSTEMS.test(line.text)) {
      isInSystems = true
      continue
    }
    const next = lines
      .slice(at + 1, at + MAX_LINES_BETWEEN)
      .find((one) => /\p{L}/u.test(one.text) && !foods?.kindOf(one))
    readLine(line, next)
  }
  const lists = listStarts.map((start, index) =>
    sections.ingredients.slice(start, listStarts[index + 1]),
  )
  const kept = keepLastOfRepeatedLists(lists).slice(0, MAX_INGREDIENT_LINES)
  const ingredients = joinAmountsWithFoods(kept)
  return { ...sections, ingredients: isInSystems ? removeRepeatedLists(ingredients) : ingredients }
}

/** Removes "Photos by Ann Lee" below each step's photo, and the photo's description above it. */
function withoutPhotoCredits(lines: readonly TextLine[]): readonly TextLine[] {
  const method = lines.findIndex((line) => sectionOf(line) === 'steps')
  const sameLines = groupBy(lines.slice(method + 1), ({ text }) => text)
  const isCredit = (line: TextLine | undefined) =>
    line !== undefined &&
    (sameLines.get(line.text)?.length ?? 0) >= MIN_CREDITS &&
    FULL_NAME_AT_END.test(line.text) &&
    countKitchenVerbs(line.text) === 0 &&
    !isSoldAsFood(line.text)
  const isDescription = ({ text }: TextLine, at: number) =>
    isCredit(lines[at + 1]) && !isInstruction(text) && !hasTemperatureOrTime(text)
  return method === -1
    ? lines
    : lines.filter((line, at) => at <= method || !(isCredit(line) || isDescription(line, at)))
}

/** Many pages show their ingredients twice. Keeps the last list, which is usually right above the method. */
function keepLastOfRepeatedLists(lists: readonly FoundIngredient[][]): FoundIngredient[] {
  const lastList = new Map(lists.flatMap((list) => list.map(({ text }) => [text, list])))
  const comesAgain = (list: FoundIngredient[]) =>
    2 * list.filter(({ text }) => lastList.get(text) !== list).length > list.length
  return lists.filter((list) => !comesAgain(list)).flat()
}

const isCount = ({ text }: TextLine, next: TextLine | undefined) =>
  /^\d{1,3}$/.test(text) && EATERS.test(next?.text ?? '')

/** The heading of a player, which text copied from a page leaves out. */
const VIDEO = /^(?:recipe )?video$/i

/** True for "2 eggs" and "Salt", but not for "1 sieve" or "1 cake tin". */
const isFood = ({ text }: TextLine) =>
  isSoldAsFood(readAmount(text)?.rest ?? text) && findToolsInSteps([text]).length === 0

/** Finds names such as "Dough" or "Optional". */
function nameAboveList({ text, isItem }: TextLine, next: TextLine | undefined): string | null {
  const isName = !isItem && text.length <= MAX_HEADING_LENGTH && !/[\d,]|[.!?]$/.test(text)
  return isName && next?.isItem ? text : null
}

/**
 * "To serve" and "Filling" can be the heading of more ingredients or of the first steps. The next line tells which. So
 * it does for names that nobody can list, such as "Mode opératoire" and "Making the dough".
 */
export const isMethodHeading = (line: TextLine, next: TextLine | undefined) =>
  (line.heading !== null ||
    (isTyped(line) && !line.isItem && isLabel(line.text) && !isForPart(line.text))) &&
  !endsRecipe(line) &&
  isStepBelowHeading(next)

/**
 * Whether a line below a heading is a step. In a typed text, it can be as short as "Brown beef", and "2 lb beef, cut into
 * cubes" isn't one.
 */
const isStepBelowHeading = (line: TextLine | undefined) =>
  line !== undefined && isTyped(line)
    ? line.heading === null &&
      !isAmount(line) &&
      (isStepLike(line) ||
        isInstruction(line.text) ||
        (line.mark === 'number' && line.text.length >= MIN_STEP_LENGTH))
    : isStepLike(line)

/**
 * Heading levels on web pages are unreliable, so the words of this heading and the next line tell whether it belongs to
 * the method.
 */
function isStepHeading(
  line: TextLine,
  next: TextLine | undefined,
  foods: FoodFinder | null,
): boolean {
  if (isTyped(line)) return !isAside(line) && isStepBelowHeading(next)
  if (next === undefined) return false
  return (
    beginsWithInstruction(line.text) ||
    isStepLike(next) ||
    foods?.areUsedIn(next.text) ||
    // "Cooking" above "Use a slow cooker."
    (/^(?:bak|cook|roast)ing:?$/i.test(line.text) && !next.isItem && /[.!]$/.test(next.text)) ||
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
export function isStepLike(line: TextLine | undefined): boolean {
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
    (!isItem && text.length <= MAX_HEADING_LENGTH && (isLabel(text) || isForPart(text)))
  return isGroup ? partName(text) : null
}

/** True for "(Mom uses half the sugar!)", but not for "(or simmer for 2 min.)" or "(discard the garlic)". */
const isRemarkBelowStep = (line: TextLine, before: TextLine | null) =>
  isRemark(line) &&
  !beginsWithInstruction(line.text.slice(1)) &&
  !hasTemperatureOrTime(line.text) &&
  before?.text.endsWith(',') !== true

/** True for "From Ada’s hens." apart from the ingredients that somebody typed. On web pages, it could be anything. */
const isRemarkBelowFoods = (line: TextLine, before: TextLine | null) =>
  isTyped(line) &&
  !line.isItem &&
  before === null &&
  !isAmount(line) &&
  /\S \S+ .*[.!?]$/.test(line.text)
