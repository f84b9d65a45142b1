import { STEP } from './recipeWords'

/** "1. Chop the leek. 2. Boil it.", also with "Step 1", but not "Serve with 2. Enjoy". */
const NUMBER =
  /(?:^|(?<=[\s.!?)]))(?:(?:[Ss]tep|STEP)\s*(?=\d+\b)|\(?(?=\d+[.)]))(\d{1,2})\s?[.:)–-]?\s*(?=[\p{Lu}("“])/gu
/** Where a program has taken the line break out: "Boil it.Add the leek." */
const LOST_BREAK = /(?<=[\p{Ll}\d)][.!?])(?=\p{Lu}\p{Ll})/gu

const NUMBERED = new RegExp(
  String.raw`^(?:(?:${STEP})\s*\d{1,2}\s*[.:)|–-]?|\(?\d{1,2}[.)](?!\d)|\d{1,2}\s?[-–]\s+(?=\p{L}))\s*`,
  'iu',
)

/** The steps that a page has run together in one text; any other text is one step. */
export function splitSteps(text: string): string[] {
  const numbers = [...text.matchAll(NUMBER)]
  const starts: { at: number; end: number }[] = []
  for (const { index, 0: number, 1: digits } of numbers) {
    if (Number(digits) === starts.length + 1) starts.push({ at: index, end: index + number.length })
  }
  const [first] = starts
  if (first && starts.length > 1) {
    const before = text.slice(0, first.at).trim()
    const steps = starts.map(({ end }, n) => text.slice(end, starts[n + 1]?.at).trim())
    return [...(before ? [before] : []), ...steps].filter(Boolean)
  }
  const breaks = text.match(LOST_BREAK) ?? []
  return breaks.length > 1 ? text.split(LOST_BREAK) : [text]
}

/** A step without the number that the cook sees beside it anyway. Null for a bare "Step 2" or "2". */
export function withoutNumber(step: string): string | null {
  // Pages can set the number so close that it reads "1Chop".
  const own = step.replace(/^\d{1,2}(?=\p{Lu}\p{Ll})/u, '')
  const rest = own.replace(NUMBERED, '')
  return /^\d{0,2}$/.test(rest) ? null : rest
}

/** "1 Chop the leek" and "2 Boil it", which alone could be two leeks. */
export function withoutNumbers(steps: readonly string[]): readonly string[] {
  const areNumbered = steps.length > 1 && steps.every((step, at) => step.startsWith(`${at + 1} `))
  return areNumbered ? steps.map((step) => step.replace(/^\d+ /, '')) : steps
}

const PART_NAME = /^.{1,60}:$/

/** "Make the crust:" names what the next step begins, and is none to tick. */
export function withTheirNames(steps: readonly string[]): string[] {
  return steps.flatMap((step, at) => {
    const before = steps[at - 1] ?? ''
    if (PART_NAME.test(step) && at < steps.length - 1) return []
    return PART_NAME.test(before) ? `${before} ${step}` : step
  })
}
