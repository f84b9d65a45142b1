import { servingsNumber } from '@fendles/app/parts/recipes/shown/servingSteps'
import { formatRecipeAmount } from '@fendles/core/recipes/amounts/formatRecipeAmount'
import { contentOf } from '@fendles/core/recipes/changes/rebaseRecord'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { ComposedRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import type {
  IngredientLine,
  RecipeLine,
  RecipeRecordContent,
} from '@fendles/core/recipes/records/recordContents'
import { ingredientNameOf } from '@fendles/core/recipes/shown/ingredientRows'
import { pageServings } from '@fendles/core/recipes/shown/pageServings'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import type { RecipeActionPayload } from '@fendles/core/wire/payloads/recipeAction'
import { secondsWording } from '@fendles/core/wording/durationWording'
import { SECTIONS } from '../edit/editForm'

export type RecoveryRow = {
  key: string
  label: string
  before: string | null
  after: string | null
  isRemoved: boolean
}

type Reviewed = {
  /** The recipe as the server has it. */
  saved: LoadedRecipe
  /** The recipe with the refused changes. */
  mine: LoadedRecipe
  /** Null for changes that this version of the app can't read. */
  actions: readonly (RecipeActionPayload | null)[]
  locale: string
}

/** Lists what the refused changes would do to a recipe. */
export function recoveryRows({ saved, mine, actions, locale }: Reviewed): RecoveryRow[] {
  const canCompare = isShown(saved) && isShown(mine)
  return [
    ...(canCompare ? servingsRow(pageServings(saved).servings, pageServings(mine).servings) : []),
    ...(canCompare ? lineRows(saved.recipe, mine.recipe, locale) : []),
    ...cookNoteRows(saved, actions),
    ...otherRows(actions),
  ]
}

function servingsRow(before: number | null, after: number | null): RecoveryRow[] {
  if (before === after) return []
  const number = (servings: number | null) => servings && servingsNumber(servings)
  return [row('servings', 'Servings', { before: number(before), after: number(after) })]
}

function lineRows(saved: ComposedRecipe, mine: ComposedRecipe, locale: string): RecoveryRow[] {
  return SECTIONS.flatMap((section) => {
    const was: readonly RecipeLine[] = saved[section]
    const is: readonly RecipeLine[] = mine[section]
    const ids = [...new Set([...was, ...is].map(({ id }) => id))]
    const rows = ids.flatMap((id) => {
      const before = was.find((line) => line.id === id)
      const after = is.find((line) => line.id === id)
      if (isSameValue(before, after)) return []
      const number = (after ? is.indexOf(after) : before ? was.indexOf(before) : 0) + 1
      const changed = lineRow({ key: `${section}-${id}`, number, before, after, locale })
      // Leave out changes that don't show in the texts, such as different equipment for a step.
      return before && after && changed.before === changed.after ? [] : changed
    })
    const order = row(`${section}-order`, `Order of the ${section}`, {})
    return isSameValue(orderOf(was, is), orderOf(is, was)) ? rows : [...rows, order]
  })
}

/** The order of the lines that exist in both lists. */
function orderOf(lines: readonly RecipeLine[], others: readonly RecipeLine[]) {
  return lines.map(({ id }) => id).filter((id) => others.some((line) => line.id === id))
}

type ChangedLine = {
  key: string
  number: number
  before: RecipeLine | undefined
  after: RecipeLine | undefined
  locale: string
}

function lineRow({ key, number, before, after, locale }: ChangedLine): RecoveryRow {
  const line = before ?? after
  if (isIngredient(line)) {
    const isSameFood = !before || !after || foodOf(before) === foodOf(after)
    const wordingOf = (one: RecipeLine | undefined) => {
      if (!isIngredient(one)) return undefined
      const amount = formatRecipeAmount(one.amount, locale)
      return isSameFood ? amount : `${amount} ${foodOf(one)}`.trim()
    }
    const texts = { before: wordingOf(before), after: wordingOf(after), isRemoved: !after }
    return row(key, startWithCapital(ingredientNameOf(line)), texts)
  }
  const isStep = line !== undefined && 'equipmentIds' in line
  const isSameText = before?.text === after?.text
  const wordingOf = (one: RecipeLine | undefined) => (isSameText ? detailOf(one) : one?.text)
  const texts = { before: wordingOf(before), after: wordingOf(after), isRemoved: !after }
  return row(key, isStep ? `Step ${number}` : startWithCapital(line?.text ?? ''), texts)
}

/** The duration of a step or the size of a piece of equipment. */
function detailOf(line: RecipeLine | undefined): string | null {
  if (!line || 'amount' in line) return null
  return 'size' in line
    ? line.size
    : line.durationSeconds
      ? secondsWording(line.durationSeconds)
      : null
}

function isIngredient(line: RecipeLine | undefined): line is IngredientLine {
  return line !== undefined && 'amount' in line
}

/** "flour, sifted" */
function foodOf(line: RecipeLine): string {
  if (!isIngredient(line)) return line.text
  return [ingredientNameOf(line), line.preparation].filter(Boolean).join(', ')
}

const TIME_MADE = 'A time you made it'

const OTHERS: Partial<Record<RecipeRecordContent['kind'], string>> = {
  cooking_session: 'Your cooking progress',
  occurrence: TIME_MADE,
  timer: 'A timer',
  planned_task: 'A task to cook it',
  grocery_contribution: 'Its ingredients on the shopping list',
  nutrition_evidence: 'The food behind an ingredient',
  ingredient_measurement: 'What an ingredient weighs',
  issue_acknowledgment: 'Your answer about the reading',
  carry_over: 'Your answer about a change that didn’t fit',
}

/** What the person wrote about the times when they made the recipe, by the id of the time's record. */
export function refusedCookNotes(actions: Reviewed['actions']): ReadonlyMap<string, string> {
  const parts = actions.flatMap((action) => action?.operations ?? [])
  return new Map(
    parts.flatMap((part) => {
      const note = cookNoteOf(part)
      return note ? [[part.entityId, note] as const] : []
    }),
  )
}

function cookNoteOf(part: RecipeActionPayload['operations'][number]): string | null {
  if (part.entity !== 'recipe_record' || part.op === 'delete') return null
  const content = contentOf(part)
  return content.kind === 'occurrence' ? content.note : null
}

function cookNoteRows(saved: LoadedRecipe, actions: Reviewed['actions']): RecoveryRow[] {
  const times = liveRecordsOf(saved.state.records, 'occurrence')
  return [...refusedCookNotes(actions)].map(([id, after]) => {
    const before = times.find((time) => time.id === id)?.content.note
    return row(id, TIME_MADE, { before: before === after ? null : before, after })
  })
}

/** Changes that aren't visible in the recipe itself. */
function otherRows(actions: Reviewed['actions']): RecoveryRow[] {
  const labels = actions.flatMap((action) => {
    if (!action) return 'A change that this version of Fendles can’t read'
    return action.operations.flatMap((part) => {
      if (part.entity !== 'recipe_record' || cookNoteOf(part)) return []
      return OTHERS[contentOf(part).kind] ?? []
    })
  })
  return [...new Set(labels)].map((label) => row(label, label, {}))
}

function row(
  key: string,
  label: string,
  {
    before,
    after,
    isRemoved = before !== undefined && after === undefined,
  }: {
    before?: string | number | null
    after?: string | number | null
    isRemoved?: boolean
  },
): RecoveryRow {
  const text = (value: string | number | null | undefined) => (value ? String(value) : null)
  return { key, label, before: text(before), after: text(after), isRemoved }
}
