import { foldName } from '@fendles/core/ids/textFolding'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { addMissingHeadings, removeComments } from './addMissingHeadings'
import { correctStatedIngredients } from './correctStatedIngredients'
import { ALL_INGREDIENTS, createFoodFinder } from './createFoodFinder'
import { isFact, readDishFacts } from './dishFacts'
import { type FoundRecipe, hasLines, limitRecipe } from './foundRecipe'
import { groupIngredients } from './groupIngredients'
import { countKitchenVerbs, hasTemperatureOrTime, isCooking, makesFood } from './kitchenWords'
import {
  countAmounts,
  MIN_STATED_INGREDIENTS,
  mergeSameDishes,
  namesSameFoods,
  removeRepeatedLists,
} from './mergeSameDishes'
import { hasOtherFoods, ingredientLists, recipesInLines } from './recipesInLines'
import { removeRepeatedMethod, removeUnrelatedText } from './removeUnrelatedText'
import { endsRecipe, sectionOf } from './sectionOf'
import { PAGE_HEADING, type TextLine } from './textLines'

/** A page with fewer ingredients may be a shop that lists the contents of a powder. */
const MIN_LISTED_FOODS = 3
/** "Zinc 10 mg" in food supplements, and "chicken 40%" in dog food */
const NON_RECIPE_AMOUNT = /\d\s?(?:mg|mcg|µg|iu|%(?= ?(?:$|[,)])))/i

/** A longer heading is a sentence about the dish, not its name. */
const MAX_TITLE_LENGTH = 100
/** `readFactsNearRecipe` ignores longer lines. */
const MAX_FACT_LENGTH = 100
/** `readFactsNearRecipe` ignores longer lines that end with a full stop. */
const MAX_SENTENCE_LENGTH = 60
/**
 * If the page's data has all steps in one text, the visible steps replace that text only if they are almost as long.
 */
const MIN_VISIBLE_PART = 0.9

type PageLines = {
  title: string | null
  /** Includes everything around the article, because some pages have their ingredient lists there. */
  lines: readonly TextLine[]
}

/**
 * Completes the recipes in a page's schema.org data with the visible text. If the data has no recipes, they are read
 * from the text alone.
 */
export function completeStatedRecipes(
  stated: readonly FoundRecipe[],
  page: PageLines,
): FoundRecipe[] {
  const { title } = page
  const lines = removeComments(removeStoryHeadings(markSectionHeadings(page.lines)))
  const visible = findVisibleRecipes({ title, lines })
  const dishes = visible.filter(makesFood)
  const full = stated.filter(hasLines)
  if (full.length > 1) {
    return full.map((recipe) => ({
      ...recipe,
      ingredients: correctStatedIngredients(recipe.ingredients, lines).ingredients,
    }))
  }
  const [only, other] = full.length > 0 ? full : stated.length === 1 ? stated : dishes
  if (!only || other) return dishes
  const isWhole = only.ingredients.length > 0 && only.steps.length > 0
  // A single ingredient without an amount, such as "Cheese, pasta", is a list of tags.
  const isListed = only.ingredients.length > 1 || countAmounts(only.ingredients) > 0
  // The page can contain another dish as well.
  const same = visible.filter(
    ({ ingredients }) => !isListed || namesSameFoods(only.ingredients, ingredients),
  )
  const best = same.find(hasMostAmounts) ?? (isWhole ? undefined : same[0])
  const recipe = limitRecipe(completeRecipe(only, { visible: best, page: { title, lines } }))
  if (!recipe) return []
  const isCut =
    recipe.isCut || isIncomplete(recipe) || (full.length === 0 && hasOtherFoods(lines, recipe))
  return [{ ...recipe, isCut }]
}

const MIN_FOODS = 6

/**
 * Whether parts of the recipe are missing. Some pages' data has only the first steps, which mention few of the foods.
 * Other data lacks units, as in "195 ham", because the page adds them in the browser.
 */
function isIncomplete({ ingredients, steps }: FoundRecipe): boolean {
  const method = steps.join('\n')
  const used = createFoodFinder(ingredients).countIn(method)
  const mentionsFoods = 3 * used >= ingredients.length || ALL_INGREDIENTS.test(method)
  return (
    (steps.length > 0 && ingredients.length >= MIN_FOODS && !mentionsFoods) ||
    // Only checks text in Latin letters, because the parser doesn't know units such as "γρ.".
    ingredients.some(
      ({ text }) =>
        /^[1-9]\d\d+ (?!gram|mill)\p{Script=Latin}{4}/u.test(text) &&
        readAmount(text)?.amount.unit === null,
    )
  )
}

const DISH_TIMES = ['prepMinutes', 'cookMinutes', 'totalMinutes'] as const
type DishTime = (typeof DISH_TIMES)[number]

/** Ignore smaller numbers, because "Cook: 1" on a page means an hour. */
const MIN_SHOWN_MINUTES = 10

/** Some methods end with the servings: "Serve hot. Makes 12." */
const SERVINGS_AT_END = /(?<=[.!?])\s+((?:serves|makes)\s+\d[^.]{0,30})\.?$/i

function completeRecipe(
  stated: FoundRecipe,
  { visible, page }: { visible: FoundRecipe | undefined; page: PageLines },
): Partial<FoundRecipe> {
  const { ingredients, equipment } =
    stated === visible ? visible : correctStatedIngredients(stated.ingredients, page.lines)
  const amounts = countAmounts(ingredients)
  // Some pages' data has only the first ingredients, or no amounts.
  const isFragment = ingredients.length < MIN_STATED_INGREDIENTS || 2 * amounts < ingredients.length
  const isFuller = visible && isFragment && countAmounts(visible.ingredients) > 2 * amounts
  const title = stated.title ?? visible?.title ?? null
  const steps = fullerMethod(removeRepeatedMethod(stated.steps), visible?.steps ?? [])
  const facts = readFactsNearRecipe(page, { title, steps })
  const servings = stated.servings ?? visible?.servings ?? null
  const [end = '', atEnd] = (servings === null && SERVINGS_AT_END.exec(steps.at(-1) ?? '')) || []
  const shownTime = (time: DishTime) => visible?.[time] ?? facts[time]
  // Some pages' data says "PT30H" where the page shows "30 min".
  const isInHours = DISH_TIMES.some((time) => {
    const minutes = shownTime(time) ?? 0
    return minutes >= MIN_SHOWN_MINUTES && stated[time] === 60 * minutes
  })
  const timeOf = (time: DishTime) => (stated[time] ?? 0) / (isInHours ? 60 : 1) || shownTime(time)
  const [prepMinutes, cookMinutes] = [timeOf('prepMinutes'), timeOf('cookMinutes')]
  return {
    ...stated,
    // If the visible text adds ingredients but contains no whole recipe, parts may be missing.
    isCut: stated.isCut || (!visible && ingredients.length > stated.ingredients.length),
    title,
    ingredients: removeRepeatedLists(isFuller ? visible.ingredients : ingredients),
    steps: end ? steps.with(-1, steps.at(-1)?.slice(0, -end.length) ?? '') : steps,
    equipment: stated.equipment.length > 0 ? stated.equipment : equipment,
    notes: stated.notes.length > 0 ? stated.notes : (visible?.notes ?? []),
    servings: servings ?? atEnd ?? facts.servings,
    prepMinutes,
    cookMinutes,
    // Uses the data's total even if `prepMinutes` and `cookMinutes` add up to more. These may come
    // from the visible text and belong to another dish nearby.
    totalMinutes: Math.max(
      timeOf('totalMinutes') ?? 0,
      stated.totalMinutes === null ? (prepMinutes ?? 0) + (cookMinutes ?? 0) : 0,
    ),
  }
}

/**
 * Prefers the visible steps if the data runs all steps together, has only the first ones or says "See the full
 * recipe".
 */
function fullerMethod(stated: readonly string[], visible: string[]): string[] {
  const lettersOf = (steps: readonly string[]) => foldName(steps.join(' ')).replaceAll(' ', '')
  const [statedLetters, visibleLetters] = [lettersOf(stated), lettersOf(visible)]
  const isRunTogether =
    stated.length === 1 && visibleLetters.length > MIN_VISIBLE_PART * statedLetters.length
  // The data has only the first steps, or their names: "Cook the noodles", "Serve". Twice as much text can also be the
  // same steps again, with photos.
  const isPart =
    3 * statedLetters.length < visibleLetters.length &&
    (stated.every((step) => visibleLetters.includes(lettersOf([step]))) ||
      !stated.some((step) => /[.!]/.test(step)))
  const isMethod = stated.length > 1 || countKitchenVerbs(stated.join(' ')) > 0
  return visible.length > 0 && (isRunTogether || isPart || !isMethod) ? visible : [...stated]
}

/** "Ingredients" followed by the first ingredient on the same line. */
const RUN_ON = /^(ingredients)\s+([\d\p{No}].*)$/iu

/**
 * Turns lines such as "Ingredients" and "Method" into headings, however the page formats them, and removes links to
 * these sections.
 */
function markSectionHeadings(lines: readonly TextLine[]): TextLine[] {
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

/**
 * Removes "Ingredients" headings above text that only describes the ingredients. The list with the amounts is further
 * below.
 */
function removeStoryHeadings(lines: readonly TextLine[]): TextLine[] {
  const starts = lines.flatMap((line, index) => (sectionOf(line) === 'ingredients' ? [index] : []))
  const storyStarts = starts.filter((start, index) => {
    const part = lines.slice(start, starts[index + 1])
    const isLast = index === starts.length - 1 || part.some((line) => sectionOf(line) === 'steps')
    const listed = ingredientLists(part).flatMap(({ ingredients }) => ingredients)
    return (
      !isLast &&
      !listed.some(({ text }) => /^[\d\p{No}]/u.test(text) && !hasTemperatureOrTime(text))
    )
  })
  return lines.filter((_line, index) => !storyStarts.includes(index))
}

/** Reads servings and times from the lines around the recipe, from the dish's name to right below the method. */
function readFactsNearRecipe(
  { lines }: PageLines,
  { title, steps }: Pick<FoundRecipe, 'title' | 'steps'>,
) {
  const name = foldName(title ?? '')
  const start = lines.findIndex(({ heading, text }) => heading !== null && foldName(text) === name)
  const list = lines.findLastIndex((line) => sectionOf(line) === 'ingredients')
  const method = steps.join('\n')
  // A visible line such as "Cook for 15 minutes." can be just the first sentence of a step.
  const isStep = ({ text }: TextLine) =>
    steps.includes(text) || (/[.!]$/.test(text) && method.includes(text))
  const last = lines.findLastIndex(isStep)
  // Times further below belong to other dishes.
  const isOver = (line: TextLine) =>
    last > list ? line.text !== '' && !isFact(line.text) : endsRecipe(line)
  const end = lines.findIndex((line, index) => index > Math.max(start, list, last) && isOver(line))
  const texts = lines
    .slice(Math.max(0, start), end === -1 ? undefined : end)
    .flatMap((line) => (isStep(line) ? [] : line.text))
  const isShort = (text: string) =>
    text.length <= (/\.$/.test(text) ? MAX_SENTENCE_LENGTH : MAX_FACT_LENGTH)
  return readDishFacts(texts.filter((text) => text !== '' && isShort(text)))
}

function findVisibleRecipes({ title, lines }: PageLines): FoundRecipe[] {
  const items = new Set(lines.flatMap(({ isItem, text }) => (isItem ? [text] : [])))
  const read = (some: readonly TextLine[]) =>
    recipesInLines(some).map(({ recipe }) => removeUnrelatedText(recipe, items))
  const all = read(lines)
  const withAmounts = mergeSameDishes(all.filter(hasMostAmounts))
  const likely = withAmounts.length > 0 ? withAmounts : read(addMissingHeadings(lines))
  const found = likely.length > 0 ? likely : all.filter(isAboutFood)
  const isOnly = found.length === 1
  return found.map((recipe) => {
    const whole = groupByParts(recipe)
    // If there are several recipes, the page's title is about all of them.
    return isOnly || !recipe.title ? takeTitleFromPage(whole, title, lines) : whole
  })
}

/** Takes the dish's name from the page's title, which often ends with the name of the site. */
function takeTitleFromPage(
  recipe: FoundRecipe,
  pageTitle: string | null,
  lines: readonly TextLine[],
): FoundRecipe {
  const title = foldName(pageTitle ?? '')
  const recipeTitle = recipe.title ?? ''
  // Some pages split the name into two headings: "Baba ghanoush" and "with potato chips".
  const isName =
    /^\p{L}/u.test(recipeTitle) &&
    recipeTitle.length <= MAX_TITLE_LENGTH &&
    !/^(?:with|and)\s/.test(recipeTitle)
  if (isName && title.includes(foldName(recipeTitle))) return recipe
  const headings = lines.filter(
    ({ heading, text }) => heading !== null && foldName(text).length > 3,
  )
  // The name can come after the site: "Ann’s kitchen: Leek soup".
  const nameAfterSite = foldName(pageTitle?.split(': ', 2)[1] ?? '')
  const heading =
    headings.find(({ text }) => foldName(text) === nameAfterSite) ??
    headings.find(({ text }) => title.startsWith(foldName(text)))
  if (heading) return { ...recipe, title: heading.text }
  const [first] = title === '' ? [] : (pageTitle ?? '').split(/\s+[|·•—–-]\s+/)
  const isHeading = first && headings.some(({ text }) => foldName(text).startsWith(foldName(first)))
  // The recipe's title so far can be a heading such as "Video", so only keep it if the page's title is similar.
  const words = foldName(recipeTitle).split(' ')
  const isAlike = 2 * words.filter((word) => title.includes(word)).length >= words.length
  return {
    ...recipe,
    title: (isName && isAlike && !isHeading ? recipeTitle : first) ?? (recipeTitle || null),
  }
}

function hasMostAmounts({ ingredients }: FoundRecipe): boolean {
  const amounts = countAmounts(ingredients.filter(({ text }) => !NON_RECIPE_AMOUNT.test(text)))
  return amounts > 0 && 2 * amounts >= ingredients.length
}

/** A page about shampoo also has ingredients, with "Apply to wet hair and rinse" below. */
function isAboutFood({ title, ingredients, steps }: FoundRecipe): boolean {
  const texts = [title ?? '', ...ingredients.map(({ text }) => text), ...steps]
  const isMeasured = countAmounts(ingredients) >= MIN_LISTED_FOODS
  const isListed =
    ingredients.length >= MIN_LISTED_FOODS && (isMeasured || isCooking(steps.join(' ')))
  return ingredients.length > 0 && (isListed || countKitchenVerbs(texts.join(' ')) > 1)
}

function groupByParts(recipe: FoundRecipe): FoundRecipe {
  if (recipe.ingredients.some(({ group }) => group !== null)) return recipe
  const texts = recipe.ingredients.map(({ text }) => text)
  return { ...recipe, ingredients: groupIngredients(texts, recipe) }
}
