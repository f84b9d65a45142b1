import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { ScopeChip } from '@fendles/design/chips/ScopeChip'
import { useState } from 'react'
import { TasksFendlePicker } from './TasksFendlePicker'
import { showTasksOf, useTasksFendle } from './tasksFendle'

const MAX_WIDTH = 180

/** Shows which fendle the lists are narrowed to, and lets one choose. */
export function TasksFendleChip() {
  const fendle = useTasksFendle()
  const { data: tree, isFetched } = useFendleTree()
  const [isChoosing, setIsChoosing] = useState(false)
  // At first there is the Inbox alone.
  if (isFetched && tree.byId.size < 2) return null
  const chip = { onPress: () => setIsChoosing(true), maxWidth: MAX_WIDTH, testID: 'tasks-fendle' }
  return (
    <>
      {fendle ? (
        <ScopeChip
          {...chip}
          state="active"
          leafName={fendle.name}
          fendle={fendlePigment(tree, fendle.id)}
          includedSubFendles={0}
          origin="applied"
          onClear={() => showTasksOf(null)}
        />
      ) : (
        <ScopeChip {...chip} state="inactive" />
      )}
      <TasksFendlePicker visible={isChoosing} onClose={() => setIsChoosing(false)} />
    </>
  )
}
