import { type ActKind, isActKind } from '@fendles/core/librarian/describeAct'
import { groupBy } from '@fendles/core/values/groupBy'

/** In the order in which they are shown. */
const CARD_KINDS = [
  'filing',
  'new_fendle',
  'duplicates',
  'fendle_move',
  'description',
  'schedule',
  'new_note',
  'mark',
  'archive',
  'fendle_removal',
  'other',
  'clear_out',
  'rebuild',
] as const

export type CardKind = (typeof CARD_KINDS)[number]

const KINDS: Record<ActKind, CardKind> = {
  create_category: 'new_fendle',
  file_cluster: 'new_fendle',
  move_item: 'filing',
  set_item_categories: 'filing',
  unfile_items: 'filing',
  reparent_category: 'fendle_move',
  write_category_description: 'description',
  set_task_day: 'schedule',
  set_entity_state: 'mark',
  create_item: 'new_note',
  archive_item: 'archive',
  delete_item: 'clear_out',
  delete_category: 'fendle_removal',
  merge_categories: 'duplicates',
  merge_items: 'duplicates',
  rebuild_library: 'rebuild',
}

export function kindOfOp(opType: string): CardKind {
  return isActKind(opType) ? KINDS[opType] : 'other'
}

export function parseCatchUpKind(text: string | undefined): CardKind | null {
  return CARD_KINDS.find((kind) => kind === text) ?? null
}

type KindGroup<Item> = { kind: CardKind; cards: Item[] }

export function groupByKind<Item extends { kind: CardKind }>(
  cards: readonly Item[],
): KindGroup<Item>[] {
  const groups = groupBy(cards, ({ kind }) => kind)
  return CARD_KINDS.flatMap((kind) => {
    const ofKind = groups.get(kind)
    return ofKind ? { kind, cards: ofKind } : []
  })
}
