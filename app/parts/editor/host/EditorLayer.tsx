import { clipped } from '@fendles/app/base/frame/chrome/clipped'
import { useLayoutEffect, useRef, useSyncExternalStore } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { EditorFrame } from '../EditorFrame'
import type { PhoneEditorHost } from './createEditorHost'
import { followRoom, MOVES_INTO_ROOM } from './followRoom'

/**
 * Places the editor page over the space that a screen reserves for it. Only browsers can move the page into that space
 * (`followRoom`). Anywhere else, a web page reloads when it moves to another place in the view tree.
 */
export function EditorLayer({ host }: { host: PhoneEditorHost }) {
  const { setFrame, receive, addLetter } = host
  const home = useRef<HostInstance>(null)
  useLayoutEffect(() => followRoom(host, home.current), [host])
  const snapshot = useSyncExternalStore(host.subscribe, host.getSnapshot)
  const isVisible = snapshot?.isDrawn ?? false
  const area = snapshot?.area ?? null
  const surface = snapshot?.surface ?? null
  const top = area?.top ?? 0
  const height = area?.height ?? 0

  // A hidden layer ignores touches, but an inner view with 'auto' would still receive them, so it needs 'none' too.
  const touches = isVisible ? 'auto' : 'none'

  // The page itself keeps its size, so that its text doesn't move. Only the visible part changes.
  const moving = useAnimatedStyle(() => {
    if (surface === null) {
      return { opacity: 1, pointerEvents: touches, height: '100%', transform: [] }
    }
    const shift = surface.shift.get()
    const uncovered = surface.coveredFrom.get() - top - shift
    return {
      opacity: surface.opacity.get(),
      pointerEvents: surface.isUntouchable.get() ? 'none' : touches,
      height: Math.max(0, Math.min(height, uncovered)),
      // If the text has a transform, browser tests can't detect what covers it. So only set a transform if needed.
      transform: shift === 0 || MOVES_INTO_ROOM ? [] : [{ translateY: shift }],
    }
  })
  return (
    <View ref={home} style={styles.home}>
      <View
        id="editor-layer"
        aria-hidden={!isVisible}
        testID="editor-layer"
        style={[
          styles.layer,
          area && !MOVES_INTO_ROOM ? area : styles.filling,
          !isVisible && styles.hidden,
        ]}
      >
        <Animated.View style={[clipped, moving]}>
          <View style={area ? { height } : styles.page}>
            <EditorFrame
              ref={setFrame}
              isHidden={!isVisible}
              onEnvelope={receive}
              onLetter={addLetter}
            />
          </View>
        </Animated.View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  home: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  layer: { position: 'absolute', pointerEvents: 'box-none' },
  filling: { left: 0, top: 0, width: '100%', height: '100%' },
  hidden: { opacity: 0, pointerEvents: 'none' },
  page: { height: '100%' },
})
