import { layout } from '@fendles/design/tokens'
import { type ReactNode, useEffect, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useKeyboardState, useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import Animated, {
  FadeIn,
  FadeOut,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  withDelay,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { clipped } from '../../frame/chrome/clipped'
import type { Rail } from '../cards/rail/useRail'
import { FormatPanel } from './FormatPanel'
import { PillCapsule } from './PillCapsule'
import { ToolPill } from './ToolPill'
import { toolDock } from './toolDock'
import type { ToolMark } from './toolMark'
import type { NoteToolsState } from './useNoteTools'

type Props = {
  tools: NoteToolsState
  marks: readonly ToolMark[]
  /** In place of the marks, while somebody records. */
  recorder: ReactNode
  rail: Rail
}

const PANEL_MS = { in: 260, out: 220 }

export function FloatingTools({ tools, marks, recorder, rail }: Props) {
  const { height: windowHeight } = useWindowDimensions()
  const { bottom: safeBottom } = useSafeAreaInsets()
  const keyboard = useReanimatedKeyboardAnimation()
  const { keyboardHeight, lastKeyboardHeight } = useKeyboardHeights()
  const panel = useSharedValue(0)
  const { isPlaced, top, position, restingTop } = rail

  const { isPanelOpen } = tools
  const { panelHeight } = tools.covered
  // Keyboard and panel take turns, and the pill over them stands still meanwhile.
  useEffect(() => {
    if (panelHeight > 0 && keyboardHeight > 0) panel.set(panelHeight)
    else if (panelHeight > 0) panel.set(withTiming(panelHeight, { duration: PANEL_MS.in }))
    else {
      const leaving = withTiming(0, { duration: PANEL_MS.out })
      panel.set(lastKeyboardHeight > 0 ? withDelay(PANEL_MS.in, leaving) : leaving)
    }
  }, [panel, panelHeight, keyboardHeight, lastKeyboardHeight])

  const dock = useDerivedValue(() =>
    toolDock({
      windowHeight,
      railTop: isPlaced ? top.get() : windowHeight,
      restingTop,
      raised: isPlaced ? position.get() : 0,
      keyboard: -keyboard.height.get(),
      panel: panel.get(),
      safeBottom,
    }),
  )
  const uncovered = useAnimatedStyle(() => ({ height: dock.get().visibleHeight }))
  const docked = useAnimatedStyle(() => ({
    opacity: dock.get().opacity,
    transform: [{ translateY: windowHeight - dock.get().bottom }],
  }))
  return (
    <View style={styles.layer}>
      <Animated.View pointerEvents="box-none" style={[styles.window, clipped, uncovered]}>
        <Animated.View pointerEvents="box-none" style={[styles.pill, docked]}>
          {recorder ? (
            <PillCapsule label="Recording" isWide>
              {recorder}
            </PillCapsule>
          ) : (
            <ToolPill
              key={tools.hasSelection ? 'selection' : 'note'}
              label={tools.hasSelection ? 'Selected words' : 'Note tools'}
              marks={marks}
            />
          )}
        </Animated.View>
      </Animated.View>
      {isPanelOpen && (
        <Animated.View
          entering={FadeIn.duration(PANEL_MS.in)}
          exiting={FadeOut.duration(PANEL_MS.out)}
          pointerEvents="box-none"
          style={styles.panel}
        >
          <FormatPanel
            state={tools.format}
            minHeight={lastKeyboardHeight}
            onHeight={tools.setPanelHeight}
            onCommand={tools.runFormat}
            onLink={tools.link.ask}
            onMore={tools.showMore}
            onClose={tools.closePanel}
          />
        </Animated.View>
      )}
    </View>
  )
}

/** The second stays when the keyboard has gone. */
function useKeyboardHeights() {
  const keyboardHeight = useKeyboardState(({ height }) => height)
  const [lastKeyboardHeight, setLast] = useState(keyboardHeight)
  if (keyboardHeight > 0 && keyboardHeight !== lastKeyboardHeight) setLast(keyboardHeight)
  return { keyboardHeight, lastKeyboardHeight }
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  window: { position: 'absolute', top: 0, left: 0, right: 0 },
  pill: {
    position: 'absolute',
    bottom: '100%',
    left: 0,
    right: 0,
    paddingHorizontal: layout.gutter,
  },
  panel: { position: 'absolute', left: 0, right: 0, bottom: 0 },
})
