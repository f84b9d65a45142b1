import { foldName } from '@fendles/core/ids/textFolding'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { asSeen } from './asSeen'
import { dishFacts, isFact } from './dishFacts'
import { amountsIn, eachDishOnce, isSameFood, listOnce, MIN_STATED } from './eachDishOnce'
import { ALL_OF_IT, foodsIn } from './foodsIn'
import { type FoundRecipe, hasLines, recipeThatFits } from './foundRecipe'
import { inParts } from './inParts'
import { isCooking, isEaten, kitchenWords, saysMeasure } from './kitchenWords'
import { hasOtherFoods, ingredientLists, recipesInLines } from './recipesInLines'
import { isAside, sectionOf } from './sectionOf'
import { PAGE_HEADING, type TextLine } from './textLines'
import { withHeadings, withoutReaders } from './withHeadings'
import { methodOnce, withoutRest } from './withoutRest'

/** A shop says in one line what is in its powder. */
const MIN_LISTED_FOODS = 3
/** "Zinc 10 mg", and "chicken 40%" for a dog */
const OF_PILL = /\d\s?(?:mg|mcg|µg|iu|%(?= ?(?:$|[,)])))/i

/** What is longer is a sentence about the dish. */
const MAX_TITLE_LENGTH = 100
const MAX_FACT_LENGTH = 100
const MAX_SENTENCE_LENGTH = 60
const ALMOST = 0.9

type PageLines = {
  title: string | null
  /** With all that stands around the article, where some pages have their lists. */
  lines: readonly TextLine[]
}

/**
 * The recipes that a page states for programs, and what they lack of what people read there. Pages
 * without any have them in their words alone.
 */
export function recipesWithWords(stated: readonly FoundRecipe[], page: PageLines): FoundRecipe[] {
  const { title } = page
  const lines = withoutReaders(withoutTalk(withSections(page.lines)))
  const seen = recipesInWords({ title, lines })
  const dishes = seen.filter(isEaten)
  const full = stated.filter(hasLines)
  if (full.length > 1) {
    return full.map((recipe) => ({
      ...recipe,
      ingredients: asSeen(recipe.ingredients, lines).ingredients,
    }))
  }
  const [only, other] = full.length > 0 ? full : stated.length === 1 ? stated : dishes
  if (!only || other) return dishes
  const isWhole = only.ingredients.length > 0 && only.steps.length > 0
  // "Cheese, pasta" are its tags.
  const isListed = only.ingredients.length > 1 || amountsIn(only.ingredients) > 0
  // Another dish can stand on the same page.
  const same = seen.filter(
    ({ ingredients }) => !isListed || isSameFood(only.ingredients, ingredients),
  )
  const sound = same.find(isSound) ?? (isWhole ? undefined : same[0])
  const recipe = recipeThatFits(completed(only, { seen: sound, page: { title, lines } }))
  if (!recipe) return []
  const isCut =
    recipe.isCut || lacksWords(recipe) || (full.length === 0 && hasOtherFoods(lines, recipe))
  return [{ ...recipe, isCut }]
}

const MIN_FOODS = 6

/**
 * Whether the steps are about a few of the foods only, as where a program states the first two of many, or
 * a page only writes its grams once it runs in a browser: "195 ham".
 */
function lacksWords({ ingredients, steps }: FoundRecipe): boolean {
  const method = steps.join('\n')
  const used = foodsIn(ingredients).countIn(method)
  const isAbout = 3 * used >= ingredients.length || ALL_OF_IT.test(method)
  return (
    (steps.length > 0 && ingredients.length >= MIN_FOODS && !isAbout) ||
    // "500 γρ. φασόλια" has a unit that nobody here knows.
    ingredients.some(
      ({ text }) =>
        /^[1-9]\d\d+ (?!gram|mill)\p{Script=Latin}{4}/u.test(text) &&
        readAmount(text)?.amount.unit === null,
    )
  )
}

/** Some end their method so: "Serve hot. Makes 12." */
const SERVINGS_AT_END = /(?<=[.!?])\s+((?:serves|makes)\s+\d[^.]{0,30})\.?$/i

function completed(
  stated: FoundRecipe,
  { seen, page }: { seen: FoundRecipe | undefined; page: PageLines },
): Partial<FoundRecipe> {
  const { ingredients, equipment } = stated === seen ? seen : asSeen(stated.ingredients, page.lines)
  const amounts = amountsIn(ingredients)
  // Some state only the first foods, or none of the amounts.
  const isFragment = ingredients.length < MIN_STATED || 2 * amounts < ingredients.length
  const isFuller = seen && isFragment && amountsIn(seen.ingredients) > 2 * amounts
  const title = stated.title ?? seen?.title ?? null
  const steps = fullerMethod(methodOnce(stated.steps), seen?.steps ?? [])
  const facts = factsOnPage(page, { title, steps })
  const servings = stated.servings ?? seen?.servings ?? null
  const [end = '', atEnd] = (servings === null && SERVINGS_AT_END.exec(steps.at(-1) ?? '')) || []
  const timeOf = (time: 'prepMinutes' | 'cookMinutes' | 'totalMinutes') =>
    stated[time] ?? seen?.[time] ?? facts[time]
  const [prepMinutes, cookMinutes] = [timeOf('prepMinutes'), timeOf('cookMinutes')]
  return {
    ...stated,
    // The page has more foods than are stated, but no method.
    isCut: stated.isCut || (!seen && ingredients.length > stated.ingredients.length),
    title,
    ingredients: listOnce(isFuller ? seen.ingredients : ingredients),
    steps: end ? steps.with(-1, steps.at(-1)?.slice(0, -end.length) ?? '') : steps,
    equipment: stated.equipment.length > 0 ? stated.equipment : equipment,
    servings: servings ?? atEnd ?? facts.servings,
    prepMinutes,
    cookMinutes,
    // As far as the page says it. In its words, the times of other dishes can stand nearby.
    totalMinutes:
      stated.totalMinutes ??
      Math.max(timeOf('totalMinutes') ?? 0, (prepMinutes ?? 0) + (cookMinutes ?? 0)),
  }
}

/** Programs run steps together, state only the first or "See the full recipe". */
function fullerMethod(stated: readonly string[], seen: string[]): string[] {
  const lettersOf = (steps: readonly string[]) => foldName(steps.join(' ')).replaceAll(' ', '')
  const [said, shown] = [lettersOf(stated), lettersOf(seen)]
  const isRunTogether = stated.length === 1 && shown.length > ALMOST * said.length
  // Only the first steps, or their names: "Cook the noodles", "Serve"
  const isPart =
    2 * said.length < shown.length &&
    (stated.every((step) => shown.includes(lettersOf([step]))) ||
      !stated.some((step) => /[.!]/.test(step)))
  const isMethod = stated.length > 1 || kitchenWords(stated.join(' ')) > 0
  return seen.length > 0 && (isRunTogether || isPart || !isMethod) ? seen : [...stated]
}

/** Where only the first word is bold */
const RUN_ON = /^(ingredients)\s+([\d\p{No}].*)$/iu

/** "Ingredients" and "Method" part a page, whatever they look like there, but not as links to them. */
function withSections(lines: readonly TextLine[]): TextLine[] {
  const hasSections = lines.some((line) => !line.isItem && sectionOf(line) === 'ingredients')
  return lines.flatMap((line) => {
    const [head, first] = RUN_ON.exec(line.text)?.slice(1) ?? []
    if (head && first)
      return [
        { ...line, text: head, heading: PAGE_HEADING },
        { ...line, text: first },
      ]
    if (line.heading !== null || sectionOf(line) === null || /:\s*\S/.test(line.text)) return line
    if (line.isItem) return hasSections ? [] : line
    return { ...line, heading: PAGE_HEADING }
  })
}

/** Cooks write about their ingredients, too, above the list that has the amounts. */
function withoutTalk(lines: readonly TextLine[]): TextLine[] {
  const starts = lines.flatMap((line, at) => (sectionOf(line) === 'ingredients' ? [at] : []))
  const talk = starts.filter((start, place) => {
    const part = lines.slice(start, starts[place + 1])
    const isLast = place === starts.length - 1 || part.some((line) => sectionOf(line) === 'steps')
    const said = ingredientLists(part).flatMap(({ ingredients }) => ingredients)
    return !isLast && !said.some(({ text }) => /^[\d\p{No}]/u.test(text) && !saysMeasure(text))
  })
  return lines.filter((_line, at) => !talk.includes(at))
}

/** Where the dish is called by its name, around its lists and right below its method. */
function factsOnPage({ lines }: PageLines, { title, steps }: Pick<FoundRecipe, 'title' | 'steps'>) {
  const name = foldName(title ?? '')
  const start = lines.findIndex(({ heading, text }) => heading !== null && foldName(text) === name)
  const list = lines.findLastIndex((line) => sectionOf(line) === 'ingredients')
  const method = steps.join('\n')
  // "Cook for 15 minutes." is only the first of them.
  const isStep = ({ text }: TextLine) =>
    steps.includes(text) || (/[.!]$/.test(text) && method.includes(text))
  const last = lines.findLastIndex(isStep)
  // Further below, other dishes have their times.
  const isOver = (line: TextLine) =>
    last > list ? line.text !== '' && !isFact(line.text) : isAside(line)
  const end = lines.findIndex((line, at) => at > Math.max(start, list, last) && isOver(line))
  const texts = lines
    .slice(Math.max(0, start), end === -1 ? undefined : end)
    .flatMap((line) => (isStep(line) ? [] : line.text))
  const isShort = (text: string) =>
    text.length <= (/\.$/.test(text) ? MAX_SENTENCE_LENGTH : MAX_FACT_LENGTH)
  return dishFacts(texts.filter((text) => text !== '' && isShort(text)))
}

function recipesInWords({ title, lines }: PageLines): FoundRecipe[] {
  const items = new Set(lines.flatMap(({ isItem, text }) => (isItem ? [text] : [])))
  const read = (some: readonly TextLine[]) =>
    recipesInLines(some).map(({ recipe }) => withoutRest(recipe, items))
  const all = read(lines)
  const sound = eachDishOnce(all.filter(isSound))
  const likely = sound.length > 0 ? sound : read(withHeadings(lines))
  const found = likely.length > 0 ? likely : all.filter(isCooked)
  const isOnly = found.length === 1
  return found.map((recipe) => {
    const whole = withParts(recipe)
    // The page is called after all of them.
    return isOnly || !recipe.title ? named(whole, title, lines) : whole
  })
}

/** The page is called like its dish, often with the name of the site behind it. */
function named(
  recipe: FoundRecipe,
  pageTitle: string | null,
  lines: readonly TextLine[],
): FoundRecipe {
  const title = foldName(pageTitle ?? '')
  const own = recipe.title ?? ''
  // "Baba ghanoush" and "with potato chips" are two headings on some pages.
  const isName =
    /^\p{L}/u.test(own) && own.length <= MAX_TITLE_LENGTH && !/^(?:with|and)\s/.test(own)
  if (isName && title.includes(foldName(own))) return recipe
  const headings = lines.filter(
    ({ heading, text }) => heading !== null && foldName(text).length > 3,
  )
  // "Ann’s kitchen: Leek soup"
  const behind = foldName(pageTitle?.split(': ', 2)[1] ?? '')
  const heading =
    headings.find(({ text }) => foldName(text) === behind) ??
    headings.find(({ text }) => title.startsWith(foldName(text)))
  if (heading) return { ...recipe, title: heading.text }
  const [first] = title === '' ? [] : (pageTitle ?? '').split(/\s+[|·•—–-]\s+/)
  const isHeading = first && headings.some(({ text }) => foldName(text).startsWith(foldName(first)))
  // "Video" and "The recipe" are headings too.
  const words = foldName(own).split(' ')
  const isAlike = 2 * words.filter((word) => title.includes(word)).length >= words.length
  return { ...recipe, title: (isName && isAlike && !isHeading ? own : first) ?? (own || null) }
}

/** Most ingredients have amounts. */
function isSound({ ingredients }: FoundRecipe): boolean {
  const amounts = amountsIn(ingredients.filter(({ text }) => !OF_PILL.test(text)))
  return amounts > 0 && 2 * amounts >= ingredients.length
}

/** "Apply to wet hair and rinse" is on the page of a shampoo, below its ingredients. */
function isCooked({ title, ingredients, steps }: FoundRecipe): boolean {
  const texts = [title ?? '', ...ingredients.map(({ text }) => text), ...steps]
  const isMeasured = amountsIn(ingredients) >= MIN_LISTED_FOODS
  const isListed = ingredients.length >= MIN_LISTED_FOODS && (isMeasured || isCooking(steps.join(' ')))
  return ingredients.length > 0 && (isListed || kitchenWords(texts.join(' ')) > 1)
}

function withParts(recipe: FoundRecipe): FoundRecipe {
  if (recipe.ingredients.some(({ group }) => group !== null)) return recipe
  const texts = recipe.ingredients.map(({ text }) => text)
  return { ...recipe, ingredients: inParts(texts, recipe) }
}
