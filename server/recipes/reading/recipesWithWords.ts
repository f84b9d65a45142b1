import { foldName } from '@fendles/core/ids/textFolding'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'
import { kitchenWords, recipeBelowAmounts } from './recipeBelowAmounts'
import { recipesInLines } from './recipesInLines'
import type { TextLine } from './textLines'

/** What is longer is a sentence about the dish. */
const LONGEST_TITLE = 100

type PageLines = {
  title: string | null
  /** What the page is about. */
  text: readonly TextLine[]
  /** With all that stands around it, where some pages have their lists. */
  whole: readonly TextLine[]
}

/**
 * The recipes that a page states for programs, and what they lack of what people read there. Pages
 * without any have them in their words alone.
 */
export function recipesWithWords(stated: readonly FoundRecipe[], page: PageLines): FoundRecipe[] {
  const [only, other] = stated
  if (only === undefined) return recipesInWords(page)
  if (other !== undefined) return [...stated]
  const [seen] = recipesInWords(page).filter(isSound)
  const ingredients = asSeen(only.ingredients, page.whole)
  if (!seen) return [{ ...only, ingredients }]
  const saysMore = amountsIn(seen.ingredients) > 2 * amountsIn(ingredients)
  return [
    {
      ...only,
      servings: only.servings ?? seen.servings,
      ingredients: saysMore ? seen.ingredients : ingredients,
      steps: only.steps.length > 0 ? only.steps : seen.steps,
      totalMinutes: only.totalMinutes ?? seen.totalMinutes,
    },
  ]
}

function recipesInWords({ title, text, whole }: PageLines): FoundRecipe[] {
  const inText = recipesInLines(text).map(({ recipe }) => recipe)
  if (inText.some(isSound)) return inText.map((recipe) => named(recipe, title, whole))
  // Menus and advertisements have headings and lists, too.
  const around = recipesInLines(whole).map(({ recipe }) => withoutRest(recipe))
  const found = around.find(isSound) ?? recipeBelowAmounts(whole)
  return (found ? [found] : inText).map((recipe) => named(recipe, title, whole))
}

/** The page is called like its dish, often with the name of the site behind it. */
function named(
  recipe: FoundRecipe,
  pageTitle: string | null,
  lines: readonly TextLine[],
): FoundRecipe {
  const title = foldName(pageTitle ?? '')
  if (recipe.title && title.includes(foldName(recipe.title))) return recipe
  const heading = lines.find(
    (line) =>
      line.heading !== null && line.text.length > 3 && title.startsWith(foldName(line.text)),
  )
  const own = /^\p{L}/u.test(recipe.title ?? '') && (recipe.title ?? '').length <= LONGEST_TITLE
  return { ...recipe, title: heading?.text ?? (own ? recipe.title : null) }
}

/** Most ingredients have amounts, and what one does is done in a kitchen. */
function isSound({ ingredients, steps }: FoundRecipe): boolean {
  return 2 * amountsIn(ingredients) >= ingredients.length && kitchenWords(steps.join(' ')) > 1
}

/** Without what follows on the page below the last thing to do. */
function withoutRest(recipe: FoundRecipe): FoundRecipe {
  const last = recipe.steps.findLastIndex((step) => kitchenWords(step) > 0)
  // "18 g 26%" says how nourishing it is.
  const ingredients = recipe.ingredients.filter(({ text }) =>
    /\p{L}{3}/u.test(text.replace(/kcal/i, '')),
  )
  return { ...recipe, ingredients, steps: recipe.steps.slice(0, last + 1) }
}

const amountsIn = (lines: readonly FoundIngredient[]) =>
  lines.filter(({ text }) => /[\d\p{No}]/u.test(text)).length

/**
 * Programs cut lines: "1.5 tsp salt" to "5 tsp salt", as if it had a number before it, and
 * "4 tart apples, peeled" to "4 tart". The page itself shows them whole.
 */
function asSeen(
  ingredients: readonly FoundIngredient[],
  lines: readonly TextLine[],
): FoundIngredient[] {
  const items = lines.filter(({ isItem }) => isItem).map(({ text }) => text)
  const numbered = lines.map(({ text }) => text).filter((text) => /^\d{1,3}\.\d/.test(text))
  // "1 onion" can stand there twice, once to slice and once to chop.
  const known = new Set(ingredients.map(({ text }) => text))
  return ingredients.map(({ text, group }) => {
    if (items.includes(text)) return { text, group }
    const whole =
      numbered.find((line) => line.replace(/^\d{1,3}\./, '') === text) ??
      items.find((item) => item.startsWith(`${text} `) && !known.has(item))
    if (whole) known.add(whole)
    return { text: whole ?? text, group }
  })
}
