import { isLabel } from './isLabel'
import { STEP } from './recipeWords'

/**
 * A step's number anywhere in a text: "1. Chop the leek. 2. Boil it." or "Step 1". Also matches other numbers, as in
 * "Serve with 2. Enjoy", so only numbers that are in order count.
 */
const STEP_NUMBER =
  /(?:^|(?<=[\s.!?)]))(?:(?:[Ss]tep|STEP)\s*(?=\d+\b)|\(?(?=\d+[.)]))(\d{1,2})\s?[.:)–-]?\s*(?=[\p{Lu}("“])/gu
/** A line break that was lost in the page's data: "Boil it.Add the leek." */
const LOST_BREAK = /(?<=[\p{Ll}\d)][.!?])(?=\p{Lu}\p{Ll})/gu

const LEADING_NUMBER = new RegExp(
  String.raw`^(?:(?:${STEP})\s*\d{1,2}\s*[.:)|–-]?|\(?\d{1,2}[.)](?!\d)|\d{1,2}\s?[-–]\s+(?=\p{L}))\s*`,
  'iu',
)

/** Splits a text into its steps if a page has run them together. Any other text is one step. */
export function splitSteps(text: string): string[] {
  const matches = [...text.matchAll(STEP_NUMBER)]
  const numbersInOrder: { start: number; end: number }[] = []
  for (const { index, 0: number, 1: digits } of matches) {
    if (Number(digits) === numbersInOrder.length + 1)
      numbersInOrder.push({ start: index, end: index + number.length })
  }
  const [first] = numbersInOrder
  if (first && numbersInOrder.length > 1) {
    const before = text.slice(0, first.start).trim()
    const steps = numbersInOrder.map(({ end }, n) =>
      text.slice(end, numbersInOrder[n + 1]?.start).trim(),
    )
    return [...(before ? [before] : []), ...steps].filter(Boolean)
  }
  const breaks = text.match(LOST_BREAK) ?? []
  return breaks.length > 1 ? text.split(LOST_BREAK) : [text]
}

/**
 * Removes the step's number, which the app shows next to it anyway. Returns null for a bare "Step 2" or "2", and for the
 * page number of a cookbook.
 */
export function removeStepNumber(step: string): string | null {
  // Some pages have no space after the number: "1Chop".
  const rest = step.replace(/^\d{1,2}(?=\p{Lu}\p{Ll})/u, '').replace(LEADING_NUMBER, '')
  return /^\d*$/.test(rest) ? null : rest
}

/**
 * Removes the numbers from "1 Chop the leek" and "2 Boil it" if all steps are numbered. A single number could be an
 * amount.
 */
export function removeStepNumbers(steps: readonly string[]): readonly string[] {
  const areNumbered =
    steps.length > 1 && steps.every((step, index) => step.startsWith(`${index + 1} `))
  return areNumbered ? steps.map((step) => step.replace(/^\d+ /, '')) : steps
}

const MAX_NAME_LENGTH = 60
const isStepName = (text: string) => text.length <= MAX_NAME_LENGTH && isLabel(text)

/** Joins a name such as "Make the crust:" with the next step, so that it isn't a step of its own to tick off. */
export function joinStepNames(steps: readonly string[]): string[] {
  return steps.flatMap((step, index) => {
    const [before = '', next = ''] = [steps[index - 1], steps[index + 1]]
    if (isStepName(step)) return next === '' || isStepName(next) ? step : []
    return isStepName(before) ? `${before} ${step}` : step
  })
}
