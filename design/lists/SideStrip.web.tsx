import { useImperativeHandle, useRef, useState } from 'react'
import {
  type FocusEvent,
  ScrollView,
  type ScrollViewInstance,
  StyleSheet,
  View,
} from 'react-native'
import { CaretLeftIcon, CaretRightIcon } from '../glyphs/icons'
import { SurfacePressable } from '../motion/SurfacePressable'
import { useTheme } from '../theme/useTheme'
import { icon, size, space } from '../tokens'
import type { SideStripProps } from './SideStrip'

/** How far a button scrolls, as a fraction of the visible width. */
const STEP = 0.8

const hasMouse = window.matchMedia('(hover: hover) and (pointer: fine)').matches

export function SideStrip({ ref, style, ...props }: SideStripProps) {
  const strip = useRef<ScrollViewInstance>(null)
  useImperativeHandle(ref, () => strip.current as ScrollViewInstance)
  const scroll = useRef({ offset: 0, width: 0, contentWidth: 0 })
  const [more, setMore] = useState({ before: false, after: false })

  function follow(change: Partial<typeof scroll.current>): void {
    scroll.current = { ...scroll.current, ...change }
    const { offset, width, contentWidth } = scroll.current
    const next = { before: offset > 1, after: offset + width < contentWidth - 1 }
    // Returning the same object prevents a render for every scroll event.
    setMore((last) => (last.before === next.before && last.after === next.after ? last : next))
  }
  const go = (direction: 1 | -1) => {
    const { offset, width } = scroll.current
    strip.current?.scrollTo({ x: Math.max(0, offset + direction * STEP * width), animated: true })
  }
  return (
    <View style={style} onFocus={showWhole}>
      <ScrollView
        ref={strip}
        horizontal
        showsHorizontalScrollIndicator={false}
        scrollEventThrottle={50}
        {...props}
        onScroll={({ nativeEvent }) => follow({ offset: nativeEvent.contentOffset.x })}
        onLayout={(event) => {
          follow({ width: event.nativeEvent.layout.width })
          props.onLayout?.(event)
        }}
        onContentSizeChange={(contentWidth) => follow({ contentWidth })}
      />
      {hasMouse && more.before && <Step direction={-1} onPress={() => go(-1)} />}
      {hasMouse && more.after && <Step direction={1} onPress={() => go(1)} />}
    </View>
  )
}

/** Scrolls a focused element into view. Browsers may leave it partly hidden or under the buttons. */
function showWhole({ target }: FocusEvent): void {
  const focused = target as unknown as HTMLElement
  if (focused.matches(':focus-visible'))
    focused.scrollIntoView({ block: 'nearest', inline: 'center' })
}

/** Hidden from the keyboard and screen readers, which can reach the whole strip anyway. */
function Step({ direction, onPress }: { direction: 1 | -1; onPress(): void }) {
  const { color, sheet } = useTheme()
  const Glyph = direction === 1 ? CaretRightIcon : CaretLeftIcon
  return (
    <View aria-hidden style={[styles.side, direction === 1 ? styles.end : styles.start]}>
      <SurfacePressable
        tabIndex={-1}
        testID={direction === 1 ? 'strip-on' : 'strip-back'}
        onPress={onPress}
        surface={(isPressed) => [
          styles.button,
          sheet.shadow,
          { backgroundColor: isPressed ? color.pressed : color.sheet },
        ]}
      >
        <Glyph color={color.ink} size={icon.caret} />
      </SurfacePressable>
    </View>
  )
}

const styles = StyleSheet.create({
  side: { position: 'absolute', top: 0, bottom: 0, justifyContent: 'center' },
  start: { left: space.s1 },
  end: { right: space.s1 },
  button: {
    width: size.chip,
    height: size.chip,
    borderRadius: size.chip / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
