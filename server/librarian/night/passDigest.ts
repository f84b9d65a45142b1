import type { RunDigest } from '@fendles/core/librarian/runDigest'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { count, numberWording } from '@fendles/core/wording/count'
import type { ActKind, StoredAct } from '../acts/proposedAct'

type Group = keyof RunDigest['counts']

/** Which of the digest's counts includes an act. Null if none does. */
const GROUPS: Record<ActKind, Group | null> = {
  move_item: 'refiles',
  set_item_categories: 'refiles',
  unfile_items: 'refiles',
  reparent_category: 'refiles',
  create_category: 'newFendles',
  file_cluster: 'newFendles',
  write_category_description: 'descriptions',
  merge_categories: 'merges',
  delete_category: 'deletes',
  rebuild_library: null,
  create_item: null,
  archive_item: null,
  set_task_day: null,
  set_entity_state: null,
}

type Pass = {
  looked: number
  applied: readonly StoredAct[]
  proposed: readonly { opType: ActKind }[]
  isModelSilent: boolean
}

/** Summarizes what a Librarian run did and suggested, without using a model. */
export function passDigest({
  looked,
  applied,
  proposed,
  isModelSilent,
}: Pass): Pick<RunDigest, 'digest' | 'counts' | 'foundNothing'> {
  const counts = countsOf(applied, proposed)
  const moved = applied.reduce((sum, act) => sum + (act.moved ?? 0), 0)
  const actions = [
    looked > 0 && `looked at ${count(looked, 'note')}`,
    moved > 0 && `moved ${looked > 0 ? numberWording(moved) : count(moved, 'note')}`,
    counts.newFendles.applied > 0 && `made ${count(counts.newFendles.applied, 'fendle')}`,
    counts.descriptions.applied > 0 && `described ${count(counts.descriptions.applied, 'fendle')}`,
  ].filter((action) => action !== false)
  // If the model didn't answer everything, there may still be something to do.
  const foundNothing = applied.length === 0 && proposed.length === 0 && !isModelSilent
  const sentences = [
    actions.length > 0 && `${startWithCapital(actions.join(', '))}.`,
    proposed.length > 0 && `${count(proposed.length, 'new suggestion')} for you.`,
    foundNothing && 'Nothing new needed doing.',
    isModelSilent && 'The AI provider didn’t answer everything, so there may be more to do.',
  ]
  const digest = sentences.filter(Boolean).join(' ')
  return { digest, counts, foundNothing }
}

function countsOf(applied: Pass['applied'], proposed: Pass['proposed']): RunDigest['counts'] {
  const none = () => ({ proposed: 0, applied: 0 })
  const counts = {
    descriptions: none(),
    refiles: none(),
    merges: none(),
    deletes: none(),
    newFendles: none(),
  }
  for (const { op_type } of applied) {
    const group = GROUPS[op_type as ActKind]
    if (group) counts[group].applied++
  }
  for (const { opType } of proposed) {
    const group = GROUPS[opType]
    if (group) counts[group].proposed++
  }
  return counts
}
