import { ApiError } from '@fendles/app/base/api/ApiError'
import { askToConfirm } from '@fendles/app/base/frame/askDecision'
import { KeptPrivateError } from '@fendles/app/base/frame/KeptPrivateError'
import { refreshClient } from '@fendles/app/base/library/refreshClient'
import {
  type LosingChange,
  questionBeforeLosing,
} from '@fendles/app/parts/sharing/questionBeforeLosing'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { idFrom } from '@fendles/core/ids/recordId'
import type { LibrarianAct } from '@fendles/core/wire/librarian'

const VERBS: Partial<Record<string, LosingChange['verb']>> = {
  delete_category: 'Delete',
  merge_categories: 'Merge',
  reparent_category: 'Move',
}

/** Asks about each fendle that other people would lose. Throws a KeptPrivateError if the person declines. */
export async function confirmLosses(
  client: LibraryClient,
  acts: readonly LibrarianAct[],
): Promise<void> {
  const changes = acts.flatMap(({ opType, facts, status, targetCategoryId }): LosingChange[] => {
    const verb = VERBS[opType]
    if (!verb || status !== 'proposed' || targetCategoryId === null) return []
    return [{ verb, fendle: { id: idFrom(targetCategoryId), name: facts.name }, into: facts.to[0] }]
  })
  if (changes.length === 0) return
  // The fendle may have just been shared on another device.
  const { kind } = await refreshClient(client)
  if (kind === 'offline' || kind === 'not_answering') throw new ApiError('', 'network', null)
  for (const change of changes) {
    const question = await questionBeforeLosing(client, change)
    if (question && !(await askToConfirm(question))) throw new KeptPrivateError()
  }
}
