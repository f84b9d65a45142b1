import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { Occurrence } from '@fendles/core/recipes/records/recordContents'
import { dayInstant } from '@fendles/core/tasks/taskDay'

/** Returns noon of the day, or the entry's previous time if the day hasn't changed. */
export function madeAt(day: string, zone: string, before: string | null): string {
  if (before !== null && dayKeyInZone(before, zone) === day) return before
  return dayInstant({ dueOn: day, dueTime: '12:00' }, zone) ?? day
}

type Batch = Pick<Occurrence, 'cookingServings' | 'batchScale'>

/** The batch size for a different number of servings. */
export function batchFor({ cookingServings, batchScale }: Batch, servings: number | null): Batch {
  if (!cookingServings || !servings) return { cookingServings, batchScale }
  return { cookingServings: servings, batchScale: (batchScale * servings) / cookingServings }
}
