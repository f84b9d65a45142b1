import {
  type SmartFendleFilters,
  smartFendleFiltersSchema,
} from '@fendles/core/fendles/smartFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { Block } from '@fendles/core/note-text/document'
import { smart_fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { AccountRows } from '../storage/accountRows'
import { EMPTY_LINE, heading, list, paragraph, plain } from './markdownBlocks'
import { fendlesOfLibrary, type NotePlaces } from './notePlaces'

type SmartFendle = { name: string; filters: SmartFendleFilters }

export function smartFendles(rows: AccountRows): SmartFendle[] {
  return rows.where(smart_fendles, Sql`"deleted_at" IS NULL`).map(({ name, filters }) => ({
    name,
    filters: smartFendleFiltersSchema.catch({}).parse(parsedJson(filters)),
  }))
}

/** What folders can't say: how the person describes their fendles, and which notes smart ones find. */
export function fendleParts(rows: AccountRows, places: NotePlaces): Block[][] {
  const nameOf = (id: FendleId) => places.namesTo(id).join(' › ')
  const described = fendlesOfLibrary(rows)
    .own.filter(({ description }) => description?.trim())
    .map(({ id, description }) => [
      heading(2, nameOf(id)),
      EMPTY_LINE,
      ...(description ?? '').split('\n').map((line) => paragraph(line)),
    ])
  const found = smartFendles(rows).map(({ name, filters }) =>
    plain(`${name}: notes ${filterWording(filters, nameOf)}`),
  )
  return [
    ...described,
    ...(found.length === 0 ? [] : [[heading(2, 'Smart fendles'), EMPTY_LINE, ...list(found)]]),
  ]
}

function filterWording(filters: SmartFendleFilters, nameOf: (id: FendleId) => string): string {
  const { text, fendleIds, thingKinds: kinds, hasOpenTask, savedAfter, savedBefore } = filters
  return [
    text && `with “${text}”`,
    fendleIds && `on ${fendleIds.map(nameOf).join(' or ')}`,
    kinds && `with ${kinds.map((kind) => thingKinds[kind].wording.one).join(' or ')}`,
    hasOpenTask && 'with an open task',
    savedAfter && `saved after ${savedAfter.slice(0, 10)}`,
    savedBefore && `saved before ${savedBefore.slice(0, 10)}`,
  ]
    .filter(Boolean)
    .join(', ')
}
