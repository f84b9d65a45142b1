import { foldName } from '@fendles/core/ids/textFolding'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import type { FoundIngredient, FoundRecipe } from './foundRecipe'
import { isFullerList } from './mergeSameDishes'
import { ingredientLists } from './recipesInLines'
import { removeButtonTexts } from './removeButtonTexts'
import type { TextLine } from './textLines'

type Lists = Pick<FoundRecipe, 'ingredients' | 'equipment'>

/** A list on the page belongs to the schema.org data if it has at least this share of the data's ingredients. */
const MIN_SHARED_PART = 0.6

/**
 * Corrects the ingredients in a page's schema.org data with the list that people see on the page. The data often
 * leaves out amounts, rounds them to grams or cuts lines, and has no groups such as "Sauce".
 */
export function correctStatedIngredients(
  statement: readonly FoundIngredient[],
  page: readonly TextLine[],
): Lists {
  const stated = restoreUnits(restoreCutLines(statement, page), page)
  const statedLines = stated.map(readLine)
  const lists = ingredientLists(page)
  const fuller = lists.find(({ ingredients }) => isFullerList(ingredients, stated))
  if (fuller) return fuller
  const [best] = lists
    .map((list) => {
      const visible = removeButtonTexts(list.ingredients).map(readLine)
      return { list, pairs: pairLines(statedLines, visible) }
    })
    .toSorted((a, b) => b.pairs.size - a.pairs.size)
  if (!best?.pairs.size || best.pairs.size < MIN_SHARED_PART * stated.length) {
    return { ingredients: stated, equipment: [] }
  }
  const { list, pairs } = best
  const tools = new Set(list.equipment.map(foldName))
  const measured = [...pairs].filter(
    ([line, visible]) => line.amount !== '' && visible.amount !== '',
  )
  const agreeing = measured.filter(([line, visible]) => line.amount === visible.amount)
  // If most amounts differ, the lists are probably in different units, such as cups and grams.
  const isSameSystem = 2 * agreeing.length >= measured.length
  const hasGroups = stated.some(({ group }) => group !== null)
  let group: string | null = null
  const ingredients = statedLines.flatMap((line) => {
    const visible = pairs.get(line)
    if (!visible)
      return tools.has(foldName(line.text)) ? [] : { text: line.text, group: line.group ?? group }
    group = hasGroups ? line.group : visible.group
    const isAmountWrong = line.amount === '' || (isSameSystem && line.amount !== visible.amount)
    const isCut = visible.text.startsWith(`${line.text},`)
    return {
      text: isCut || (isAmountWrong && visible.amount !== '') ? visible.text : line.text,
      group,
    }
  })
  return { ingredients, equipment: ingredients.length < stated.length ? list.equipment : [] }
}

type ReadLine = FoundIngredient & { name: string; amount: string }

function readLine(line: FoundIngredient): ReadLine {
  const { text: name, amount } = readIngredient(line, 'metric')
  const { value, upperValue, unit, expression } = amount
  const isNone = value === null && !expression
  return {
    ...line,
    name: foldName(name.replace(/\([^()]*\)|^of\s/g, ' ')),
    amount: isNone ? '' : [value, upperValue, unit, expression && amount.text].join(' '),
  }
}

function pairLines(
  stated: readonly ReadLine[],
  visible: readonly ReadLine[],
): Map<ReadLine, ReadLine> {
  const pairs = new Map<ReadLine, ReadLine>()
  const unpaired = [...visible]
  const pair = (isSame: (line: ReadLine, other: ReadLine) => boolean) => {
    for (const line of stated) {
      const index = pairs.has(line) ? -1 : unpaired.findIndex((other) => isSame(line, other))
      const [match] = index === -1 ? [] : unpaired.splice(index, 1)
      if (match) pairs.set(line, match)
    }
  }
  // "Salt" can be listed twice, once in each of two groups, so lines with equal amounts are paired first.
  pair((line, other) => line.name === other.name && line.amount === other.amount)
  pair((line, other) => line.name === other.name)
  // Pairs "Flour" with "1½ cups all-purpose flour".
  pair((line, other) => line.amount === '' && ` ${other.name} `.includes(` ${line.name} `))
  return pairs
}

/** Adds units that the data lost: "2 olive oil" where the page shows "2 tbsp olive oil". */
function restoreUnits(
  ingredients: readonly FoundIngredient[],
  lines: readonly TextLine[],
): FoundIngredient[] {
  return ingredients.map((line) => {
    const [, number = '', food = ''] = /^([\d.,/½¼¾⅓⅔]+) (\p{L}.*)$/u.exec(line.text) ?? []
    if (number === '' || readAmount(line.text)?.amount.unit) return line
    const whole = lines.find(({ text }) => {
      const isSame = text.startsWith(number) && text.endsWith(` ${food}`)
      return isSame && readAmount(text)?.rest === food && readAmount(text)?.amount.unit
    })
    return whole ? { ...line, text: whole.text } : line
  })
}

/**
 * Replaces lines that are cut in the data with the whole lines on the page. The data has "5 tsp salt" for "1.5 tsp
 * salt", as if "1." were an item number, or "4 tart" for "4 tart apples, peeled".
 */
function restoreCutLines(
  ingredients: readonly FoundIngredient[],
  lines: readonly TextLine[],
): FoundIngredient[] {
  const items = lines.filter(({ isItem }) => isItem).map(({ text }) => text)
  const numbered = lines.map(({ text }) => text).filter((text) => /^\d{1,3}\.\d/.test(text))
  // "1 onion" can be listed twice, once to slice and once to chop. Each then needs its own line of the page.
  const taken = new Set(ingredients.map(({ text }) => text))
  const restored = ingredients.map(({ text, group }) => {
    // Skip lines without an amount. "Butter" could become "Butter chicken" from the page's menu.
    if (!/^[\d\p{No}]/u.test(text) || items.includes(text)) return { text, group }
    const whole =
      numbered.find((line) => line.replace(/^\d{1,3}\./, '') === text) ??
      items.find((item) => item.startsWith(`${text} `) && !taken.has(item))
    if (whole) taken.add(whole)
    return { text: whole ?? text, group }
  })
  // If most lines are longer on the page, the addition is probably a price or a button.
  const longer = restored.filter(({ text }, index) => text !== ingredients[index]?.text)
  return longer.length > ingredients.length / 2 && longer.length > 2 ? [...ingredients] : restored
}
