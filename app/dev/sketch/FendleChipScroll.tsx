import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react'
import { ScrollView, type ScrollViewInstance, StyleSheet, View } from 'react-native'
import { type ChipBox, chipScrollTarget } from './chipScrollTarget'

type Props = {
  chips: readonly { key: string; chip: ReactNode }[]
  /** The width of the screen's right margin. The chips scroll across it. */
  edgeInset: number
  activeIndex?: number
}

export function FendleChipScroll({ chips, edgeInset, activeIndex = -1 }: Props) {
  const scroller = useRef<ScrollViewInstance>(null)
  const laidOut = useRef({ width: 0, offset: 0, boxes: [] as ChipBox[] })

  function showActive(): void {
    const { boxes, ...row } = laidOut.current
    const x = chipScrollTarget({ ...row, chip: boxes[activeIndex], edgeInset })
    if (x !== null) scroller.current?.scrollTo({ x, animated: true })
  }
  const followActive = useEffectEvent(showActive)
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs when another chip becomes active or the margin changes
  useEffect(() => followActive(), [activeIndex, edgeInset])

  return (
    <ScrollView
      ref={scroller}
      horizontal
      showsHorizontalScrollIndicator={false}
      scrollEventThrottle={16}
      onScroll={({ nativeEvent }) => {
        laidOut.current.offset = nativeEvent.contentOffset.x
      }}
      onLayout={({ nativeEvent }) => {
        laidOut.current.width = nativeEvent.layout.width
        showActive()
      }}
      style={[styles.row, { marginRight: -edgeInset }]}
      contentContainerStyle={[styles.chips, { paddingRight: edgeInset }]}
    >
      {chips.map(({ key, chip }, index) => (
        <View
          key={key}
          style={styles.chip}
          onLayout={({ nativeEvent }) => {
            laidOut.current.boxes[index] = nativeEvent.layout
            if (index === activeIndex) showActive()
          }}
        >
          {chip}
        </View>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  // The padding of `chips` makes room for touches slightly above or below a chip. These margins
  // cancel it, except for 3 points at the bottom.
  row: { marginTop: -12, marginBottom: -9 },
  chips: { flexDirection: 'row', alignItems: 'center', gap: 6, paddingVertical: 12 },
  chip: { flexShrink: 0 },
})
