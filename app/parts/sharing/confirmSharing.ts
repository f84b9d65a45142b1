import { KeptPrivateError } from '@fendles/app/base/api/KeptPrivateError'
import { askToConfirm } from '@fendles/app/base/frame/askDecision'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { everybodyRead } from '@fendles/client/reads/sharing/people'
import { readAccessChange } from '@fendles/client/reads/sharing/whoSees'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { LibraryChange } from '@fendles/core/sharing/accessChange'
import { showToOthersQuestion } from '@fendles/core/sharing/accessWording'

type Asked = {
  change: LibraryChange
  /** The label of the button that confirms: "Restore". */
  confirm: string
  /** People the person already knows about. */
  told?: readonly AccountId[]
}

/**
 * Asks for confirmation if a change would show something to more people, as far as this device knows. Returns
 * everybody the person then knows about. Throws a KeptPrivateError if they decline.
 */
export async function confirmSharing(
  { db, userId }: LibraryClient,
  { change, confirm, told = [] }: Asked,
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
 * Everybody the person shares with. An immediate undo only shows things to people who saw them before, so it needs no
 * confirmation. Call this before the change, because the change may end the last share with somebody.
 */
export async function readPeopleSharedWith({ db }: LibraryClient): Promise<AccountId[]> {
  return (await readOnce(db, everybodyRead())).map(({ userId }) => userId)
}
