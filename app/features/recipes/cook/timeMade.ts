import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { Occurrence } from '@fendles/core/recipes/records/recordContents'
import { dayInstant } from '@fendles/core/tasks/taskDay'

/** Noon on that day. Keeps the previous time if the day hasn't changed. */
export function madeAt(day: string, zone: string, previous: string | null): string {
  if (previous !== null && dayKeyInZone(previous, zone) === day) return previous
  return dayInstant({ dueOn: day, dueTime: '12:00' }, zone) ?? day
}

type Batch = Pick<Occurrence, 'cookingServings' | 'batchScale'>

export function batchFor({ cookingServings, batchScale }: Batch, servings: number | null): Batch {
  if (!cookingServings || !servings) return { cookingServings, batchScale }
  return { cookingServings: servings, batchScale: (batchScale * servings) / cookingServings }
}
