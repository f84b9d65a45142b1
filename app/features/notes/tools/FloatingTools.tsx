import { clipped } from '@fendles/app/base/frame/chrome/clipped'
import { useMovingFootSignal } from '@fendles/app/base/frame/chrome/footSignal'
import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { OverPage } from '@fendles/app/parts/editor/host/OverPage'
import { usePhoneEditorHost } from '@fendles/app/parts/editor/host/PhoneEditorProvider'
import { DockedPanel } from '@fendles/app/parts/editor/tools/DockedPanel'
import { LinkSheet } from '@fendles/app/parts/editor/tools/LinkSheet'
import { PillCapsule } from '@fendles/app/parts/editor/tools/PillCapsule'
import { ToolPill } from '@fendles/app/parts/editor/tools/ToolPill'
import type { ToolButton } from '@fendles/app/parts/editor/tools/toolButton'
import { toolDock } from '@fendles/app/parts/editor/tools/toolDock'
import type { NoteToolsState } from '@fendles/app/parts/editor/tools/useNoteTools'
import { usePanelRise } from '@fendles/app/parts/editor/tools/usePanelRise'
import type { NoteId } from '@fendles/core/ids/recordId'
import { reachedByKey } from '@fendles/design/keyboard/reachedByKey'
import { layout, space } from '@fendles/design/tokens'
import { useIsFocused } from 'expo-router'
import { type ReactNode, useSyncExternalStore } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import Animated, { useAnimatedStyle, useDerivedValue } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { Rail } from '../cards/rail/useRail'

type Props = {
  tools: NoteToolsState
  buttons: readonly ToolButton[]
  recorder?: ReactNode
  /** The rail of the note's cards, which covers the tools when it is pulled up. */
  rail: Rail
}

/** The toolbar of a note. On phones, the editor covers the screens, so `OverPage` draws the tools over it. */
export function FloatingTools({ noteId, ...props }: Props & { noteId: NoteId }) {
  const host = usePhoneEditorHost()
  const isDrawn = useSyncExternalStore(host.subscribe, host.getSnapshot)?.isDrawn ?? false
  const isShown = useIsFocused() && isDrawn
  return (
    <>
      {isShown && (
        <OverPage>
          <Tools {...props} />
        </OverPage>
      )}
      <LinkSheet noteId={noteId} link={props.tools.link} />
    </>
  )
}

function Tools({ tools, buttons, recorder, rail }: Props) {
  const { height: windowHeight } = useWindowDimensions()
  const { bottom: safeBottom } = useSafeAreaInsets()
  const keyboard = useReanimatedKeyboardAnimation()
  const { panel, lastKeyboardHeight } = usePanelRise(tools.covered.panelHeight)
  const { isPlaced, top, position, restingTop } = rail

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
  const pill = useHeight()
  useMovingFootSignal(() => {
    'worklet'
    if (pill.height === 0) return null
    const { bottom, opacity } = dock.get()
    // Keeps messages above the tools. While the note's cards cover the tools, `opacity` is 0, so messages appear at the
    // bottom.
    return opacity * (bottom + pill.height + space.s2)
  })
  const uncovered = useAnimatedStyle(() => ({ height: dock.get().visibleHeight }))
  const docked = useAnimatedStyle(() => ({
    opacity: dock.get().opacity,
    transform: [{ translateY: windowHeight - dock.get().bottom }],
  }))
  return (
    <View style={styles.layer}>
      <Animated.View pointerEvents="box-none" style={[styles.window, clipped, uncovered]}>
        <Animated.View
          {...pill.props}
          // Open cards cover the tools, and the next key would press one unseen.
          onFocus={(event) => reachedByKey(event) && rail.setSnapIndex(0)}
          pointerEvents="box-none"
          style={[styles.pill, docked]}
        >
          {recorder ? (
            <PillCapsule label="Recording" isWide>
              {recorder}
            </PillCapsule>
          ) : (
            <ToolPill hasSelection={tools.hasSelection} buttons={buttons} />
          )}
        </Animated.View>
      </Animated.View>
      <DockedPanel tools={tools} minHeight={lastKeyboardHeight} />
    </View>
  )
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
})
