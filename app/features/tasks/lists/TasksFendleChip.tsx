import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { ScopeChip } from '@fendles/design/chips/ScopeChip'
import { setTasksFendle, useTasksFendle } from './tasksFendle'

const MAX_WIDTH = 180

export function TasksFendleChip({ onPress }: { onPress(): void }) {
  const fendle = useTasksFendle()
  const { data: tree, isFetched } = useEveryFendle()
  // With the Inbox as the only fendle, there is nothing to choose.
  if (isFetched && tree.byId.size < 2) return null
  const chip = { onPress, maxWidth: MAX_WIDTH, testID: 'tasks-fendle' }
  if (!fendle) return <ScopeChip {...chip} state="inactive" />
  return (
    <ScopeChip
      {...chip}
      state="active"
      leafName={fendle.name}
      pigment={fendlePigment(tree, fendle.id)}
      includedSubFendles={0}
      onClear={() => setTasksFendle(null)}
    />
  )
}
