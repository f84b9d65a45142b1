import { foldName } from '@fendles/core/ids/textFolding'
import { asSeen } from './asSeen'
import { dishFacts } from './dishFacts'
import { amountsIn, eachDishOnce, inOneSystem, isFullerList, isSameFood } from './eachDishOnce'
import { type FoundRecipe, hasLines, recipeThatFits } from './foundRecipe'
import { inParts } from './inParts'
import { kitchenWords, saysMeasure } from './kitchenWords'
import { recipeBelowAmounts } from './recipeBelowAmounts'
import { ingredientLists, type RecipeInLines, recipesInLines } from './recipesInLines'
import { headsOthers, isBelowPost, sectionOf } from './sectionOf'
import { PAGE_HEADING, type TextLine } from './textLines'
import { withoutRest } from './withoutRest'

/** What is longer is a sentence about the dish. */
const LONGEST_TITLE = 100
const LONGEST_FACT = 100
const LONGEST_SENTENCE = 60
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
  const lines = withoutTalk(withSections(page.lines))
  const seen = recipesInWords({ title, lines })
  const full = stated.filter(hasLines)
  if (full.length > 1) {
    return full.map((recipe) => {
      const { ingredients } = asSeen(recipe.ingredients, lines)
      return { ...recipe, ingredients }
    })
  }
  const [only, other] = full.length > 0 ? full : stated.length === 1 ? stated : seen
  if (!only || other) return seen
  const isWhole = only.ingredients.length > 0 && only.steps.length > 0
  // "Cheese, pasta" are its tags.
  const isListed = only.ingredients.length > 1 || amountsIn(only.ingredients) > 0
  // Another dish can stand on the same page.
  const same = seen.filter(
    ({ ingredients }) => !isListed || isSameFood(only.ingredients, ingredients),
  )
  const sound = same.find(isSound) ?? (isWhole ? undefined : same[0])
  const parts = { seen: sound, page: { title, lines } }
  return [recipeThatFits(completed(only, parts))].filter((recipe) => recipe !== null)
}

/** Some end their method so: "Serve hot. Makes 12." */
const SERVINGS_AT_END = /(?<=[.!?])\s+((?:serves|makes)\s+\d[^.]{0,30})\.?$/i

function completed(
  stated: FoundRecipe,
  { seen, page }: { seen: FoundRecipe | undefined; page: PageLines },
): Partial<FoundRecipe> {
  const { ingredients, equipment } = stated === seen ? seen : asSeen(stated.ingredients, page.lines)
  const saysMore =
    seen &&
    (amountsIn(seen.ingredients) > 2 * amountsIn(ingredients) ||
      isFullerList(seen.ingredients, ingredients))
  const title = stated.title ?? seen?.title ?? null
  const facts = factsOnPage(page, title)
  const steps = fullerMethod(onlyOnce(stated.steps), seen?.steps ?? [])
  const servings = stated.servings ?? seen?.servings ?? null
  const [end = '', atEnd] = (servings === null && SERVINGS_AT_END.exec(steps.at(-1) ?? '')) || []
  const timeOf = (time: 'prepMinutes' | 'cookMinutes' | 'totalMinutes') =>
    stated[time] ?? seen?.[time] ?? facts[time]
  const [prepMinutes, cookMinutes] = [timeOf('prepMinutes'), timeOf('cookMinutes')]
  return {
    ...stated,
    title,
    ingredients: inOneSystem(saysMore ? seen.ingredients : ingredients),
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
function fullerMethod(stated: string[], seen: string[]): string[] {
  const lettersOf = (steps: string[]) => foldName(steps.join(' ')).replaceAll(' ', '')
  const [said, shown] = [lettersOf(stated), lettersOf(seen)]
  const isRunTogether = stated.length === 1 && shown.length > ALMOST * said.length
  const isBeginning = 2 * said.length < shown.length && shown.includes(said)
  const isMethod = kitchenWords(stated.join(' ')) > 0
  return seen.length > 0 && (isRunTogether || isBeginning || !isMethod) ? seen : stated
}

/** Pages for wide and narrow screens can hold all of it twice. */
function onlyOnce(steps: string[]): string[] {
  const half = steps.slice(0, steps.length / 2)
  const isDouble = half.length > 0 && steps.every((step, at) => step === half[at % half.length])
  return isDouble ? half : steps
}

/** "Ingredients" and "Method" part a page, whatever they look like there, but not as links to them. */
function withSections(lines: readonly TextLine[]): TextLine[] {
  const hasSections = lines.some((line) => !line.isItem && sectionOf(line) === 'ingredients')
  return lines.flatMap((line) => {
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

/** Where the dish is called by its name, and around its lists. */
function factsOnPage({ lines }: PageLines, title: string | null) {
  const name = foldName(title ?? '')
  const start = lines.findIndex(({ heading, text }) => heading !== null && foldName(text) === name)
  const list = lines.findLastIndex((line) => sectionOf(line) === 'ingredients')
  // Below that, other dishes have their times.
  const end = lines.findIndex((line, at) => at > Math.max(start, list) && headsOthers(line))
  const texts = lines
    .slice(Math.max(0, start), end === -1 ? undefined : end)
    .map(({ text }) => text)
  const isFact = (text: string) =>
    text.length <= (/\.$/.test(text) ? LONGEST_SENTENCE : LONGEST_FACT)
  return dishFacts(texts.filter((text) => text !== '' && isFact(text)))
}

function recipesInWords({ title, lines }: PageLines): FoundRecipe[] {
  const items = new Set(lines.flatMap(({ isItem, text }) => (isItem ? [text] : [])))
  const all = withoutReaders(recipesInLines(lines), lines).map((recipe) =>
    withoutRest(recipe, items),
  )
  const sound = eachDishOnce(all.filter(isSound))
  const below = sound.length > 0 ? null : recipeBelowAmounts(lines)
  const found = sound.length > 0 ? sound : below ? [below] : all.filter(isCooked)
  const isOnly = found.length === 1
  return found.map((recipe) => {
    const whole = withParts(recipe)
    // The page is called after all of them.
    return isOnly || !recipe.title ? named(whole, title, lines) : whole
  })
}

/** Those who comment have recipes too. */
function withoutReaders(found: RecipeInLines[], lines: readonly TextLine[]): FoundRecipe[] {
  const start = found[0]?.from.at ?? 0
  const comments = lines.find((line) => line.at > start && isBelowPost(line))?.at ?? Infinity
  return found.flatMap(({ recipe, from }) => (from.at < comments ? recipe : []))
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
  const isName = /^\p{L}/u.test(own) && own.length <= LONGEST_TITLE && !/^(?:with|and)\s/.test(own)
  if (isName && title.includes(foldName(own))) return recipe
  const headings = lines.filter(({ heading, text }) => heading !== null && text.length > 3)
  const heading = headings.find(({ text }) => title.startsWith(foldName(text)))
  if (heading) return { ...recipe, title: heading.text }
  const [first] = title === '' ? [] : (pageTitle ?? '').split(/\s+[|·•—–-]\s+/)
  const isHeading = first && headings.some(({ text }) => foldName(text).startsWith(foldName(first)))
  // "Video" and "The recipe" are headings too.
  const words = foldName(own).split(' ')
  const isAlike = 2 * words.filter((word) => title.includes(word)).length >= words.length
  return { ...recipe, title: (isName && isAlike && !isHeading ? own : first) ?? (own || null) }
}

/** Most ingredients have amounts, and what one does is done in a kitchen. */
function isSound({ ingredients, steps }: FoundRecipe): boolean {
  const amounts = amountsIn(ingredients)
  return amounts > 0 && 2 * amounts >= ingredients.length && kitchenWords(steps.join(' ')) > 0
}

/** "Apply to wet hair and rinse" is on the page of a shampoo, below its ingredients. */
function isCooked({ title, ingredients, steps }: FoundRecipe): boolean {
  const texts = [title ?? '', ...ingredients.map(({ text }) => text), ...steps]
  return ingredients.length > 0 && kitchenWords(texts.join(' ')) > 1
}

function withParts(recipe: FoundRecipe): FoundRecipe {
  if (recipe.ingredients.some(({ group }) => group !== null)) return recipe
  const texts = recipe.ingredients.map(({ text }) => text)
  return { ...recipe, ingredients: inParts(texts, recipe) }
}
