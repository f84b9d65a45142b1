import { ListSelection } from '@fendles/design/selection/ListSelection'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useClient } from '../../library/useClient'
import { type SelectableTask, TaskSelectionBar } from './TaskSelectionBar'

type Props = {
  /** In the order of the list. */
  tasks: readonly SelectableTask[]
  children: ReactNode
}

/** Lets the person pick tasks of the list inside, and tick, reopen or delete them together. */
export function SelectableTasks({ tasks, children }: Props) {
  const { userId } = useClient()
  return (
    <View style={styles.page}>
      <ListSelection
        rows={tasks}
        owner={userId}
        actions={(selection, picked) => <TaskSelectionBar selection={selection} tasks={picked} />}
      >
        {children}
      </ListSelection>
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
