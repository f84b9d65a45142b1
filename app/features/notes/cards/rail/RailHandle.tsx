import type { usePager } from '@fendles/app/base/frame/Pager'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { createContext, type RefObject, useContext } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import type { NoteCardTab } from '../noteCardTabs'
import { RailTabs } from './RailTabs'
import type { Rail } from './useRail'

type HandleData = {
  rail: Rail
  tabs: readonly NoteCardTab[]
  pager: ReturnType<typeof usePager>
  /** The button that opens and closes the rail. */
  button: RefObject<HostInstance | null>
}

/** The sheet renders its handle without props of ours, so the handle gets its data from this context. */
export const RailHandleContext = createContext<HandleData | null>(null)

export function RailHandle() {
  const data = useContext(RailHandleContext)
  const { stone } = useTheme().color
  if (!data) return null
  const { rail, tabs, pager, button } = data
  const isOpen = rail.snapIndex > 0

  const showCard = (page: number) => {
    pager.goTo(page)
    if (!isOpen) rail.setSnapIndex(1)
  }
  return (
    <View
      onLayout={({ nativeEvent: { layout } }) => {
        // Keeps the height while another screen hides the handle.
        if (layout.height > 0) rail.setHandleHeight(layout.height)
      }}
      style={styles.handle}
    >
      <PlainPressable
        ref={button}
        target="still"
        aria-label={isOpen ? 'Close the cards' : 'Open the cards'}
        aria-expanded={isOpen}
        onPress={() => rail.setSnapIndex(isOpen ? 0 : 1)}
        style={styles.band}
        testID="rail-grab"
      >
        <View style={[styles.bar, { backgroundColor: stone }]} />
      </PlainPressable>
      <RailTabs tabs={tabs} page={pager.page} position={pager.position} onPress={showCard} />
    </View>
  )
}

const styles = StyleSheet.create({
  handle: { paddingBottom: space.s1 },
  band: { height: space.s5, alignItems: 'center', paddingTop: space.s2 },
  bar: {
    width: size.grabberWidth,
    height: size.grabberHeight,
    borderRadius: size.grabberHeight / 2,
  },
})
