import { askDecision } from '@fendles/app/base/frame/askDecision'
import { useClient } from '@fendles/app/base/library/useClient'
import { withdrawUndoOnceRestored } from '@fendles/app/base/library/withdrawUndoOnceRestored'
import { readPeopleSharedWith } from '@fendles/app/parts/sharing/confirmSharing'
import { questionBeforeLosing } from '@fendles/app/parts/sharing/questionBeforeLosing'
import { fendleHoldingsRead } from '@fendles/client/reads/fendles/fendleCounts'
import { readOnce } from '@fendles/client/reads/makeRead'
import { deleteFendleQuestion } from '@fendles/core/fendles/deleteFendleQuestion'
import { fendles } from '@fendles/core/schema/fendleTables'
import { at } from '@fendles/core/values/at'
import { useDeleteFendle } from '../fendleActions'
import { type Fendle, useFendleTree } from '../fendleReads'
import { changeFendle, tryOrOfferRetry } from './changeFendle'
import { useRestoreFendle } from './useRestoreFendle'

export function useAskToDeleteFendle() {
  const client = useClient()
  const { data: tree } = useFendleTree()
  const deleteFendle = useDeleteFendle()
  const restore = useRestoreFendle()

  async function remove(fendle: Fendle, onDeleted: () => void): Promise<void> {
    const change = async () => {
      await deleteFendle(fendle.id)
      onDeleted()
    }
    const did = `Deleted ${fendle.name}`
    const people = await readPeopleSharedWith(client)
    const isDeleted = await changeFendle({
      change,
      undo: () => restore(fendle, people),
      did,
    })
    if (isDeleted) withdrawUndoOnceRestored(client, fendles, [fendle.id])
  }

  return (fendle: Fendle, onDeleted: () => void): Promise<void> =>
    tryOrOfferRetry(async () => {
      const contents = at(await readOnce(client.db, fendleHoldingsRead(fendle.id)), 0)
      const question =
        (await questionBeforeLosing(client, { verb: 'Delete', fendle })) ??
        deleteFendleQuestion(tree, fendle, contents)
      askDecision(question, () => void remove(fendle, onDeleted))
    })
}
