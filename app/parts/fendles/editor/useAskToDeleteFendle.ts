import { heldByFendleRead } from '@fendles/client/reads/fendleCounts'
import { readOnce } from '@fendles/client/reads/makeRead'
import { deleteFendleQuestion } from '@fendles/core/fendles/deleteFendleQuestion'
import { at } from '@fendles/core/values/at'
import { askDecision } from '../../../base/frame/askDecision'
import { useClient } from '../../../base/library/useClient'
import { useDeleteFendle } from '../fendleActions'
import { type Fendle, useFendleTree } from '../fendleReads'
import { changeFendle, tryUntilDone } from './changeFendle'
import { useRestoreFendle } from './useRestoreFendle'

/** Gives the function that says what becomes of all that a fendle holds, and deletes it on a yes. */
export function useAskToDeleteFendle() {
  const { db } = useClient()
  const { data: tree } = useFendleTree()
  const deleteFendle = useDeleteFendle()
  const restore = useRestoreFendle()

  async function remove(fendle: Fendle, onDeleted: () => void): Promise<void> {
    const change = async () => {
      await deleteFendle(fendle.id)
      onDeleted()
    }
    await changeFendle({ change, undo: () => restore(fendle), did: `Deleted ${fendle.name}` })
  }

  return (fendle: Fendle, onDeleted: () => void): Promise<void> =>
    tryUntilDone(async () => {
      const held = at(await readOnce(db, heldByFendleRead(fendle.id)), 0)
      const question = deleteFendleQuestion(tree, fendle, held)
      askDecision(question, () => void remove(fendle, onDeleted))
    })
}
