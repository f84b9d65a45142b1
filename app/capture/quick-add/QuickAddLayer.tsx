import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { NoteBoxLayerItem } from '../composer/sheet/NoteBoxLayerItem'
import { type QuickAddKind, useNewBox } from './quickAddBox'

const boxes: Record<QuickAddKind, typeof NoteBoxLayerItem> = { note: NoteBoxLayerItem }

/** Shows the open box over the screens, which screen readers can't reach meanwhile. */
export function QuickAddLayer({ children }: { children: ReactNode }) {
  const box = useNewBox()
  const Box = box && boxes[box.kind]
  return (
    <View style={styles.layer}>
      <View aria-hidden={box !== null} style={styles.layer}>
        {children}
      </View>
      {Box && <Box key={box.key} boxKey={box.key} />}
    </View>
  )
}

const styles = StyleSheet.create({ layer: { flex: 1 } })
