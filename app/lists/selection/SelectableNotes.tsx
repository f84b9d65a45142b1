import { ListSelection } from '@fendles/design/selection/ListSelection'
import type { SelectableRecord } from '@fendles/design/selection/listSelectionContext'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useClient } from '../../library/useClient'
import { NoteSelectionBar, type NoteSelectionProps } from './NoteSelectionBar'

type Props = NoteSelectionProps & {
  /** In the order of the list. */
  notes: readonly SelectableRecord[]
  children: ReactNode
}

/** Lets the person pick notes of the list inside, and file, archive or delete them together. */
export function SelectableNotes({ notes, children, ...about }: Props) {
  const { userId } = useClient()
  return (
    <View style={styles.page}>
      <ListSelection
        rows={notes}
        owner={userId}
        actions={(selection) => <NoteSelectionBar selection={selection} {...about} />}
      >
        {children}
      </ListSelection>
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
