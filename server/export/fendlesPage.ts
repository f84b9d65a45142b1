import { dayKeyInZone } from '@fendles/core/dates/zones'
import {
  type SmartFendleFilters,
  smartFendleFiltersSchema,
} from '@fendles/core/fendles/smartFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { Block } from '@fendles/core/note-text/document'
import { smart_fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { thingKinds } from '@fendles/core/things/thingKinds'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { AccountRows } from '../storage/accountRows'
import type { ArchivePaths } from './archivePaths'
import { EMPTY_LINE, heading, list, paragraph, plain } from './markdownBlocks'

type SmartFendle = { name: string; filters: SmartFendleFilters }

export function smartFendles(rows: AccountRows): SmartFendle[] {
  return rows.where(smart_fendles, Sql`"deleted_at" IS NULL`).map(({ name, filters }) => ({
    name,
    filters: smartFendleFiltersSchema.catch({}).parse(parsedJson(filters)),
  }))
}

const MAX_FENDLES_PER_PART = 100

/**
 * What the archive's folders can't show: the descriptions of fendles and the filters of smart fendles. Returned in
 * parts, because there can be thousands.
 */
export function* fendleParts(
  rows: AccountRows,
  archivePaths: ArchivePaths,
  zone: string,
): Generator<Block[][]> {
  const nameOf = (id: FendleId) => archivePaths.namesTo(id).join(' › ')
  const described = archivePaths.fendles.filter(({ description }) => description?.trim())
  for (const part of batchesOf(described, MAX_FENDLES_PER_PART)) {
    yield part.map(({ id, description }) => [
      heading(2, nameOf(id)),
      EMPTY_LINE,
      ...(description ?? '').split('\n').map((line) => paragraph(line)),
    ])
  }
  const smartLines = smartFendles(rows).map(({ name, filters }) =>
    plain(`${name}: notes ${filterWording(filters, { nameOf, zone })}`),
  )
  if (smartLines.length > 0) yield [[heading(2, 'Smart fendles'), EMPTY_LINE, ...list(smartLines)]]
}

type FilterContext = { nameOf(id: FendleId): string; zone: string }

function filterWording(filters: SmartFendleFilters, { nameOf, zone }: FilterContext): string {
  const { text, fendleIds, thingKinds: kinds, hasOpenTask, savedAfter, savedBefore } = filters
  return [
    text && `with “${text}”`,
    fendleIds && `on ${fendleIds.map((id) => nameOf(id) || 'a deleted fendle').join(' or ')}`,
    kinds && `with ${kinds.map((kind) => thingKinds[kind].wording.one).join(' or ')}`,
    hasOpenTask && 'with an open task',
    savedAfter && `saved since ${dayKeyInZone(savedAfter, zone)}`,
    savedBefore && `saved before ${dayKeyInZone(savedBefore, zone)}`,
  ]
    .filter(Boolean)
    .join(', ')
}
