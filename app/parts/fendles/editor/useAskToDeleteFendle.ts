import { askDecision } from '@fendles/app/base/frame/askDecision'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { withdrawUndoOnceRestored } from '@fendles/app/base/library/withdrawUndoOnceRestored'
import { readPeopleSharedWith } from '@fendles/app/parts/sharing/confirmSharing'
import { questionBeforeLosing } from '@fendles/app/parts/sharing/questionBeforeLosing'
import { fendleHoldingsRead } from '@fendles/client/reads/fendles/fendleCounts'
import { readOnce } from '@fendles/client/reads/makeRead'
import { notesByMemberRead } from '@fendles/client/reads/sharing/notesOnFendle'
import { deleteFendleQuestion } from '@fendles/core/fendles/deleteFendleQuestion'
import { fendles } from '@fendles/core/schema/fendleTables'
import { at } from '@fendles/core/values/at'
import { useDeleteFendle } from '../fendleActions'
import { type Fendle, useFendleTree } from '../fendleReads'
import { tryOrOfferRetry } from './changeFendle'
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
    const undo = () => restore(fendle, people)
    const deleted = await changeWithMessage({ change, undo, undone: null, did, failed: null })
    if (deleted !== null) withdrawUndoOnceRestored(client, fendles, [fendle.id])
  }

  return (fendle: Fendle, onDeleted: () => void): Promise<void> =>
    tryOrOfferRetry(async () => {
      const own = at(await readOnce(client.db, fendleHoldingsRead(fendle.id)), 0)
      const byMember = await readOnce(client.db, notesByMemberRead(fendle.id))
      const othersNotes = byMember.reduce((sum, { notes }) => sum + notes, 0)
      const question =
        (await questionBeforeLosing(client, { verb: 'Delete', fendle })) ??
        deleteFendleQuestion(tree, fendle, { ...own, othersNotes })
      askDecision(question, () => void remove(fendle, onDeleted))
    })
}
