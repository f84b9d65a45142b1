import { recipeCountName } from '@fendles/core/recipes/amounts/countWords'
import { formatRecipeAmount } from '@fendles/core/recipes/amounts/formatRecipeAmount'
import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import { scaledWords } from '@fendles/core/recipes/amounts/scaledWords'
import type { Amount } from '@fendles/core/recipes/records/recordContents'
import { lineScale } from '@fendles/core/recipes/shown/lineScale'
import { showAmount } from '@fendles/core/recipes/shown/shownAmount'
import { usualAisle } from '@fendles/core/shopping/aisles'
import type {
  ListedRecipe,
  ShoppingLine,
  ShoppingList,
  ShoppingSource,
} from '@fendles/core/shopping/shoppingList'
import { isSortOverdue } from '@fendles/core/shopping/sortAgain'
import { totalAmounts } from '@fendles/core/shopping/totalAmounts'
import { groupBy } from '@fendles/core/values/groupBy'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { servingsNumber } from '../../parts/recipes/shown/servingSteps'
import { SHOPPING_WORDING } from '../../parts/shopping/shoppingWording'

export type GroupedBy = 'aisle' | 'recipe'

export type LineSource = {
  id: string
  /** The recipe that it comes from, or what was typed. */
  title: string
  amount: string
  recipe: ListedRecipe | null
}

export type LineToBuy = {
  id: string
  name: string
  isTicked: boolean
  amount: string | null
  /** What a person set in place of the sources' total. */
  ownAmount: string | null
  isAbout: boolean
  isEstimate: boolean
  aisleId: string | null
  sources: LineSource[]
}

export type LineGroup = {
  kind: 'aisle' | 'recipe' | 'typed' | 'waiting' | 'failed'
  title: string
  lines: LineToBuy[]
}

type Options = {
  groupedBy: GroupedBy
  units: UnitSystem
  locale: string
  /** Null without a connection. */
  now: number | null
  /** Of lines that were just ticked: whether they still stand with those that are bought. */
  places: ReadonlyMap<string, boolean>
}

type Heading = Pick<LineGroup, 'kind' | 'title'> & { position: number }

const LAST = Number.POSITIVE_INFINITY

/** "Soup · 4" */
export function listedRecipeLabel({ title, servings }: ListedRecipe): string {
  return servings === null ? title : `${title}${SEPARATOR}${servingsNumber(servings)}`
}

/** All that is to be bought, grouped as one walks through a shop, or by what it is for. */
export function shoppingView(list: ShoppingList, options: Options): LineGroup[] {
  const { groupedBy, locale, places } = options
  const sourcesOf = groupBy(list.sources, ({ lineId }) => lineId)
  const recipes = new Map(list.recipes.map((recipe) => [recipe.id, recipe]))
  const headingOf = groupedBy === 'aisle' ? aisleHeadings(list, options) : recipeHeadings(list)

  const groups = new Map<string, { heading: Heading; lines: ShoppingLine[] }>()
  for (const line of list.lines) {
    const heading = headingOf(line, sourcesOf.get(line.id) ?? [])
    const key = `${heading.kind} ${heading.title.toLocaleLowerCase()}`
    const group = groups.get(key) ?? { heading, lines: [] }
    group.lines.push(line)
    groups.set(key, group)
  }
  const { compare } = new Intl.Collator(locale)
  return [...groups.values()]
    .sort(
      (a, b) =>
        a.heading.position - b.heading.position || compare(a.heading.title, b.heading.title),
    )
    .map(({ heading: { kind, title }, lines }) => ({
      kind,
      title,
      lines: lines
        .map((line) => ({ row: line, line: lineToBuy(line, sourcesOf.get(line.id) ?? []) }))
        .sort(
          (a, b) =>
            Number(isBelow(a.line)) - Number(isBelow(b.line)) ||
            (isBelow(a.line) ? compare(a.row.tickedAt ?? '', b.row.tickedAt ?? '') : 0) ||
            compare(a.line.name, b.line.name) ||
            compare(a.line.id, b.line.id),
        )
        .map(({ line }) => line),
    }))

  /** What is bought goes to the end of its group. */
  function isBelow({ id, isTicked }: LineToBuy): boolean {
    return places.get(id) ?? isTicked
  }

  function lineToBuy(line: ShoppingLine, sources: readonly ShoppingSource[]): LineToBuy {
    const { id, name, tickedAt, aisleId, amountByPerson } = line
    const needs = sources.map((source) => ({
      amount: source.toLineUnit ?? source.amount,
      scale: scaleOf(source),
    }))
    const total = amountByPerson
      ? { text: showAmount(amountByPerson, { ...options, scale: 1, units: 'original' }).text }
      : totalInWords(needs, { name, isTyped: sources.every((source) => !source.shoppingRecipeId) })
    const amounts = amountByPerson ? [] : sources.map(({ amount }) => amount)
    const [source, ...others] = sources
    // "Butter (2 sticks)" of a recipe for more people
    const words =
      line.nameBy !== 'person' && source?.shoppingRecipeId && source.amount && others.length === 0
        ? scaledWords(name, scaleOf(source), { text: source.originalText, amount: source.amount })
        : name
    return {
      id,
      name: startWithCapital(
        total.count && line.nameBy === 'model' ? recipeCountName(words, total.count) : words,
      ),
      isTicked: tickedAt !== null,
      amount: amountByPerson ? total.text : withSign(total.text, sources) || null,
      ownAmount:
        amountByPerson && formatRecipeAmount(amountByPerson, locale, { exactFractions: true }),
      isAbout: amounts.some((amount) => amount !== null && isApproximate(amount)),
      isEstimate: amounts.some((amount) => amount?.estimated),
      aisleId,
      sources: sources.map(lineSource),
    }
  }

  /** What was typed keeps its units: nobody would find their "2 l milk" under "8½ cups". */
  function totalInWords(
    needs: Parameters<typeof totalAmounts>[0],
    { name, isTyped }: { name: string; isTyped: boolean },
  ): { text: string; count?: number | null } {
    const { amounts, hasMore } = totalAmounts(needs)
    const units = isTyped ? 'original' : options.units
    const isComputed = needs.length > 1 || needs.some(({ scale }) => scale !== 1)
    const shown = amounts.map((amount) =>
      showAmount(amount, { ...options, units, scale: 1, name, isComputed }),
    )
    const texts = shown.map(({ text }) => text).filter(Boolean)
    if (texts.length === 0) return { text: '' }
    return {
      text: [...texts, ...(hasMore ? [SHOPPING_WORDING.more] : [])].join(' + '),
      count: shown.length === 1 ? shown[0]?.count : null,
    }
  }

  function recipeScaleOf({ shoppingRecipeId }: ShoppingSource): number {
    return recipes.get(shoppingRecipeId ?? '')?.scale ?? 1
  }

  /** What can't follow the servings on the recipe's page doesn't here. */
  function scaleOf(source: ShoppingSource): number {
    const { originalText: text, amount } = source
    const scale = recipeScaleOf(source)
    return amount ? lineScale({ text, amount }, scale) : scale
  }

  /** Else one would buy too little for more people, and not know it. */
  function withSign(amount: string, sources: readonly ShoppingSource[]): string {
    const isUnscaled = sources.some((source) => scaleOf(source) !== recipeScaleOf(source))
    return [amount, isUnscaled && SHOPPING_WORDING.notScaled].filter(Boolean).join(', ')
  }

  function lineSource(source: ShoppingSource): LineSource {
    const { id, originalText, amount, shoppingRecipeId } = source
    const recipe = recipes.get(shoppingRecipeId ?? '') ?? null
    if (!recipe) return { id, title: originalText, amount: '', recipe }
    const need = { amount, scale: scaleOf(source) }
    const shown = totalInWords([need], { name: originalText, isTyped: false }).text
    return { id, title: recipe.title, amount: withSign(shown || originalText, [source]), recipe }
  }
}

function isApproximate({ text, estimated }: Amount): boolean {
  return (
    estimated === true ||
    /^\s*(?:about|approx|around|roughly|circa|ca\b|etwa|environ|nearly|almost|[~≈])/i.test(text)
  )
}

type HeadingOf = (line: ShoppingLine, sources: readonly ShoppingSource[]) => Heading

/**
 * The server files lines. Until it has, they stand where it will put them, so that the list can be used
 * in a shop without a network, and nothing jumps.
 */
function aisleHeadings({ aisles }: ShoppingList, { now }: Options): HeadingOf {
  const known = new Map(aisles.map((aisle) => [aisle.id, aisle]))
  return (line, sources) => {
    const aisle = known.get(line.aisleId ?? '') ?? usualAisle(line)
    if (aisle) return { kind: 'aisle', title: aisle.name, position: aisle.position }
    if (sources.every(({ sortState }) => sortState === 'sorted')) {
      return { kind: 'aisle', title: SHOPPING_WORDING.otherThings, position: LAST }
    }
    const isFailed = sources.some(
      (source) => source.sortState === 'failed' || isSortOverdue(source, now),
    )
    if (isFailed) return { kind: 'failed', title: SHOPPING_WORDING.notSorted, position: LAST }
    const title = now === null ? SHOPPING_WORDING.new : SHOPPING_WORDING.sorting
    return { kind: 'waiting', title, position: 0 }
  }
}

/** With one of several recipes, a line would say more than that one needs. */
function recipeHeadings({ recipes }: ShoppingList): HeadingOf {
  const headings = new Map(
    recipes.map(({ id, title }, position) => [id, { kind: 'recipe' as const, title, position }]),
  )
  const typed: Heading = { kind: 'typed', title: SHOPPING_WORDING.typed, position: LAST }
  const several: Heading = {
    kind: 'recipe',
    title: SHOPPING_WORDING.severalRecipes,
    position: recipes.length,
  }
  return (_line, sources) => {
    const [first, ...others] = new Set(
      sources.flatMap(({ shoppingRecipeId }) => headings.get(shoppingRecipeId ?? '') ?? []),
    )
    return others.length > 0 ? several : (first ?? typed)
  }
}
