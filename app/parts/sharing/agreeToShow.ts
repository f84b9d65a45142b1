import { KeptPrivateError } from '@fendles/app/base/api/KeptPrivateError'
import { isAgreedTo } from '@fendles/app/base/frame/askDecision'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { everybodyRead } from '@fendles/client/reads/sharing/people'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryChange } from '@fendles/core/sharing/sight'
import { showQuestion } from '@fendles/core/sharing/sightWording'

type Asked = {
  change: LibraryChange
  /** What the person says yes to: "Restore". */
  confirm: string
  /** Of these people they know already. */
  told?: readonly AccountId[]
}

/**
 * Asks before a change that shows something to others, as far as this device knows. Gives all of whom
 * the person then knows, and fails if they don't want that.
 */
export async function agreeToShow(
  { db, userId }: LibraryClient,
  { change, confirm, told = [] }: Asked,
): Promise<AccountId[]> {
  if (userId === null) return [...told]
  const { gained } = await readAccessChange(db, { me: userId, change })
  const people = gained.filter((one) => !told.includes(one.userId))
  const isAsked = people.length > 0
  if (isAsked && !(await isAgreedTo(showQuestion(people, confirm)))) throw new KeptPrivateError()
  return [...told, ...people.map((one) => one.userId)]
}

/**
 * All with whom the person shares. What is taken back at once returns to those who saw it before, and
 * needs no question: read them before the change, as it may end their last share.
 */
export async function everybodyOf({ db }: LibraryClient): Promise<AccountId[]> {
  return (await readOnce(db, everybodyRead())).map(({ userId }) => userId)
}
