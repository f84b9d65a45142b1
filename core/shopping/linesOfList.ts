import { collapseWhitespace } from '../ids/textFolding'
import type { Amount } from '../recipes/records/recordContents'
import { typedTaskText } from '../tasks/taskName'
import { isSameValue } from '../values/isSameValue'
import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import { usualAisles } from './aisles'
import { deletion, removeSources } from './removeSources'
import {
  type PlanContext,
  type ShoppingLine,
  type ShoppingList,
  sourcesOfLine,
} from './shoppingList'

export function planAddTypedLine(typed: string, { newId }: PlanContext): ShoppingWrite[] {
  // The lines of a pasted list may begin with bullets and checkboxes.
  const text = typedTaskText(typed)
  if (text === null) return []
  const lineId = newId()
  const fields = { lineId, originalText: text }
  return [
    changeLine(lineId, { name: text }),
    { table: 'shopping_sources', op: 'upsert', id: newId(), fields },
  ]
}

export function planTickLine(
  { lineId, isTicked }: { lineId: string; isTicked: boolean },
  { list, now }: PlanContext,
): ShoppingWrite[] {
  const line = lineOf(list, lineId)
  if (!line || (line.tickedAt !== null) === isTicked) return []
  return [changeLine(lineId, { tickedAt: isTicked ? now : null })]
}

export function planClearTicked({ list }: PlanContext): ShoppingWrite[] {
  return removeLines(
    list,
    list.lines.filter(({ tickedAt }) => tickedAt !== null),
  )
}

export function planRemoveLine(lineId: string, { list }: PlanContext): ShoppingWrite[] {
  const line = lineOf(list, lineId)
  return line ? removeLines(list, [line]) : []
}

function removeLines(list: ShoppingList, lines: readonly ShoppingLine[]): ShoppingWrite[] {
  const ids = new Set(lines.map(({ id }) => id))
  const sources = list.sources.filter(({ lineId }) => ids.has(lineId))
  const writes = removeSources(list, sources)
  const writtenIds = new Set(writes.map(({ id }) => id))
  const withoutSources = lines.filter(({ id }) => !writtenIds.has(id))
  return [...writes, ...withoutSources.map(({ id }) => deletion('shopping_lines', id))]
}

/** An `amount` of null restores the calculated total. */
export function planChangeAmount(
  { lineId, amount }: { lineId: string; amount: Amount | null },
  { list }: PlanContext,
): ShoppingWrite[] {
  const line = lineOf(list, lineId)
  if (!line || isSameValue(line.amountByPerson, amount)) return []
  return [changeLine(lineId, { amountByPerson: amount })]
}

export function planRenameLine(
  { lineId, name: typed }: { lineId: string; name: string },
  { list }: PlanContext,
): ShoppingWrite[] {
  const line = lineOf(list, lineId)
  const name = collapseWhitespace(typed)
  if (!line || name === '' || (line.name === name && line.nameBy === 'person')) return []
  return [changeLine(lineId, { name, nameBy: 'person' })]
}

type Target = { aisleId: string } | { newName: string }

export function planMoveLine(
  { lineId, target }: { lineId: string; target: Target },
  { list, newId }: PlanContext,
): ShoppingWrite[] {
  const line = lineOf(list, lineId)
  if (!line) return []
  const move = (aisleId: string) => changeLine(lineId, { aisleId, aisleBy: 'person' })
  const existing = list.aisles.find(isTarget(target))
  if (existing) {
    return line.aisleId === existing.id && line.aisleBy === 'person' ? [] : [move(existing.id)]
  }

  const name = 'newName' in target ? collapseWhitespace(target.newName) : ''
  if (name === '') return []
  const id = newId()
  const usual = usualAisles.find(isTarget(target))
  const last = Math.max(0, ...list.aisles.map((aisle) => aisle.position))
  const position = usual?.position ?? last + 1
  const fields = { name, position, namedBy: 'person' as const }
  return [{ table: 'shopping_aisles', op: 'upsert', id, fields }, move(id)]
}

function isTarget(target: Target): (aisle: { id?: string; name: string }) => boolean {
  if ('aisleId' in target) return ({ id }) => id === target.aisleId
  const name = collapseWhitespace(target.newName).toLocaleLowerCase()
  return (aisle) => aisle.name.toLocaleLowerCase() === name
}

/**
 * Moves a source (an ingredient or typed text) to a line of its own, for when the server has
 * wrongly combined it with others. `keptApart` stops the server from combining it again.
 */
export function planSplitSource(sourceId: string, { list, newId }: PlanContext): ShoppingWrite[] {
  const source = list.sources.find(({ id }) => id === sourceId)
  const line = source && lineOf(list, source.lineId)
  if (!line) return []
  const changeSource = (fields: object): ShoppingWrite => ({
    table: 'shopping_sources',
    op: 'upsert',
    id: sourceId,
    fields: { ...fields, keptApart: true },
  })
  if (sourcesOfLine(list, line.id).length === 1) return source.keptApart ? [] : [changeSource({})]

  const lineId = newId()
  const { name, aisleId, nameBy, aisleBy, tickedAt, amountByPerson } = line
  const unit = source.amount?.unit ?? null
  return [
    changeLine(lineId, { name, aisleId, nameBy, aisleBy, tickedAt, unit }),
    // The server calculates `toLineUnit`, the amount in the line's unit, when it sorts the source.
    changeSource({ lineId, toLineUnit: null, sortState: 'waiting' }),
    ...(amountByPerson === null ? [] : [changeLine(line.id, { amountByPerson: null })]),
  ]
}

function lineOf(list: ShoppingList, lineId: string): ShoppingLine | undefined {
  return list.lines.find(({ id }) => id === lineId)
}

function changeLine(
  id: string,
  fields: Extract<ShoppingWrite, { table: 'shopping_lines'; op: 'upsert' }>['fields'],
): ShoppingWrite {
  return { table: 'shopping_lines', op: 'upsert', id, fields }
}
