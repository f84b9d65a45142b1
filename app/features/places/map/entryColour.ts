import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import type { ListContext } from '@fendles/app/parts/lists/listTable'
import type { MapEntry } from './mapEntry'

export function entryColour(
  { fendles: [first] }: MapEntry,
  { fendles }: Pick<ListContext, 'fendles'>,
): string | null {
  return (first && fendlePigment(fendles, first)?.fill) ?? null
}
