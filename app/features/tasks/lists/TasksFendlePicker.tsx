import { useRead } from '@fendles/app/base/library/useRead'
import { useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { fendleRoots } from '@fendles/app/parts/lists/filterSections'
import { openTaskFendlesRead } from '@fendles/client/reads/taskReads'
import { FendleFilterPicker } from '@fendles/design/pickers/FendleFilterPicker'
import { countTasksByFendle } from './countTasksByFendle'
import { setTasksFendle, useTasksFendle } from './tasksFendle'

type Props = { visible: boolean; onClose(): void }

export function TasksFendlePicker({ visible, onClose }: Props) {
  const { data: tree } = useFendleTree()
  const fendle = useTasksFendle()
  const { data: filings } = useRead(visible ? openTaskFendlesRead() : null)
  const counts = countTasksByFendle(filings, tree)
  const choose = (id: string | null) => {
    setTasksFendle(id)
    onClose()
  }
  return (
    <FendleFilterPicker
      visible={visible}
      onClose={onClose}
      roots={fendleRoots(tree, { all: counts, counts, picked: fendle ? [fendle.id] : [] })}
      countNoun={{ one: 'task', many: 'tasks' }}
      allFendles={{ selected: fendle === null, onPick: () => choose(null) }}
      onPick={choose}
    />
  )
}
