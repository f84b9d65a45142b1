import type { AccountId } from '@fendles/core/ids/recordId'
import { joinedMeanwhileWording } from '@fendles/core/sharing/accessWording'
import { NOT_ALLOWED_CODE } from '@fendles/core/wire/refusals'
import { shownPeople } from '../sharing/shownPeople'
import type { Database } from '../storage/database'
import { Refusal } from './outcome'

type Gain = {
  /** The people who would see a note that they can't see now. */
  newReaders: readonly AccountId[]
  /** The people who would see it as far as the app knew. Older apps don't send this. */
  told: readonly AccountId[] | undefined
  code?: string
  wording?: (names: (string | null)[]) => string
}

/** Refuses a change that would show a note to people who got access after the person made it. */
export function refuseUntold(
  db: Database,
  { newReaders, told, code = NOT_ALLOWED_CODE, wording = joinedMeanwhileWording }: Gain,
): void {
  const untold = told ? newReaders.filter((reader) => !told.includes(reader)) : []
  if (untold.length === 0) return
  const names = shownPeople(db, untold).map(({ name }) => name)
  throw new Refusal(code, wording(names))
}
