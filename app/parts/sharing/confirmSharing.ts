import { askToConfirm } from '@fendles/app/base/frame/askDecision'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { everybodyRead } from '@fendles/client/reads/sharing/people'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryChange } from '@fendles/core/sharing/accessChange'
import { showToOthersQuestion } from '@fendles/core/sharing/accessWording'

type Options = {
  change: LibraryChange
  /** The label of the confirm button, such as "Restore". */
  confirm: string
  /** The person already knows that these people will see the change. */
  told?: readonly AccountId[]
}

/**
 * Asks for confirmation if a change would show something to more people, as far as this device knows. Returns
 * `told` with these people added. Throws a KeptPrivateError if the person declines.
 */
export async function confirmSharing(
  { db, userId }: LibraryClient,
  { change, confirm, told = [] }: Options,
): Promise<AccountId[]> {
  if (userId === null) return [...told]
  const { gained } = await readAccessChange(db, { me: userId, change })
  const people = gained.filter((one) => !told.includes(one.userId))
  const isAsked = people.length > 0
  if (isAsked && !(await askToConfirm(showToOthersQuestion(people, confirm))))
    throw new KeptPrivateError()
  return [...told, ...people.map((one) => one.userId)]
}

/**
 * Everybody on any shared note or fendle. Read this before a change, and pass it as `told` to its undo. The undo then
 * doesn't ask about these people, because it only shows them what they could see before the change.
 */
export async function readPeopleSharedWith({ db }: LibraryClient): Promise<AccountId[]> {
  return (await readOnce(db, everybodyRead())).map(({ userId }) => userId)
}
