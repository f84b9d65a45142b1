import { changeNoteFendles } from '@fendles/client/writes/notes/fileNotes'
import type { FendleChange } from '@fendles/client/writes/notes/setNoteFendles'
import { undoFendleMove } from '@fendles/client/writes/notes/undoFendleMove'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { haptic } from '@fendles/design/motion/haptics'
import { useFendleTree } from '../fendles/fendleReads'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'
import { useClient } from '../library/useClient'
import { fendleChangeWords, undoneWords } from './fendleChangeWords'

/** Gives the function that puts a note onto other fendles, says so and offers the way back. */
export function useChangeNoteFendles(noteId: string) {
  const client = useClient()
  const { data: tree } = useFendleTree()

  async function undo({ opId }: FendleChange): Promise<void> {
    try {
      showMessage(undoneWords(await client.write(undoFendleMove, opId)))
    } catch (error) {
      appLog.error('filing.undo', { cause: String(error) })
      showMessage({ kind: 'failure', text: failure({ verb: 'undo', object: 'that change' }) })
    }
  }

  return async (fendles: { added: string[]; removed: string[] }): Promise<void> => {
    let change: FendleChange | null
    try {
      change = await client.write(changeNoteFendles, { noteId, ...fendles })
    } catch (error) {
      appLog.error('filing.change', { cause: String(error) })
      showMessage({ kind: 'failure', text: NOT_CHANGED })
      return
    }
    if (!change) return
    haptic('sheetCommit')
    const { before, after } = change
    const namesOf = (ids: string[]) => ids.map((id) => tree.byId.get(id)?.name ?? 'a fendle')
    const words = fendleChangeWords(
      namesOf(after.filter((id) => !before.includes(id))),
      namesOf(before.filter((id) => !after.includes(id))),
    )
    const action = { label: ACTION.undo, onPress: () => undo(change) }
    showMessage({ kind: 'receipt', text: words, action })
  }
}

const NOT_CHANGED = failure({
  verb: 'change',
  object: 'this note’s fendles',
  still: 'still as they were',
})
