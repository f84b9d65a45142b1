import { useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { EditorFrame } from '../EditorFrame'
import type { PhoneEditorHost } from './createEditorHost'

/**
 * The editor page, laid over the room that a screen has for it. It is never moved into the screen:
 * in another place of the tree a web page loads anew.
 */
export function EditorLayer({ host }: { host: PhoneEditorHost }) {
  const shown = useSyncExternalStore(host.subscribe, host.getSnapshot)
  const isVisible = shown?.isDrawn ?? false
  return (
    <View
      aria-hidden={!isVisible}
      testID="editor-layer"
      style={[styles.layer, shown?.place ?? styles.parked, !isVisible && styles.hidden]}
    >
      <EditorFrame ref={host.setFrame} onEnvelope={host.receive} />
    </View>
  )
}

const styles = StyleSheet.create({
  layer: { position: 'absolute' },
  parked: { left: 0, top: 0, width: '100%', height: '100%' },
  hidden: { opacity: 0, pointerEvents: 'none' },
})
