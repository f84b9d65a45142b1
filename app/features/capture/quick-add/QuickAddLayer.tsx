import { type QuickAddBox, useQuickAddBox } from '@fendles/app/parts/capture/quickAddBox'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { NoteBoxLayerItem } from '../composer/sheet/NoteBoxLayerItem'
import { EventBoxLayerItem } from './event/EventBoxLayerItem'
import { TaskBoxLayerItem } from './task/TaskBoxLayerItem'

/** Shows the box for a new note, task or event in front of the current page. */
export function QuickAddLayer({ children }: { children: ReactNode }) {
  const box = useQuickAddBox()
  return (
    // `collapsable` keeps this view on iPhones. Without it, the editor page would be beside the open box, and the screen
    // reader ignores everything there.
    <View collapsable={false} style={styles.layer}>
      <View aria-hidden={box !== null} style={styles.layer}>
        {children}
      </View>
      {box && <Box key={box.key} box={box} />}
    </View>
  )
}

function Box({ box }: { box: QuickAddBox }) {
  switch (box.kind) {
    case 'note':
      return <NoteBoxLayerItem boxKey={box.key} />
    case 'task':
      return <TaskBoxLayerItem boxKey={box.key} start={box.start} day={box.day} />
    case 'event':
      return <EventBoxLayerItem boxKey={box.key} start={box.start} />
  }
}

const styles = StyleSheet.create({ layer: { flex: 1 } })
