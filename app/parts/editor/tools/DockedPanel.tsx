import { StyleSheet } from 'react-native'
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated'
import { FormatPanel } from './FormatPanel'
import type { NoteToolsState } from './useNoteTools'
import { PANEL_MS } from './usePanelRise'

type Props = {
  tools: NoteToolsState
  /** The height of the keyboard that the panel replaces. */
  minHeight: number
}

/** The format panel at the bottom of the screen, where it replaces the keyboard. */
export function DockedPanel({ tools, minHeight }: Props) {
  if (!tools.isPanelOpen) return null
  return (
    <Animated.View
      entering={FadeIn.duration(PANEL_MS.in)}
      exiting={FadeOut.duration(PANEL_MS.out)}
      pointerEvents="box-none"
      style={styles.panel}
    >
      <FormatPanel
        state={tools.format}
        minHeight={minHeight}
        onHeight={tools.setPanelHeight}
        onCommand={tools.runFormat}
        onLink={tools.link.ask}
        onMore={tools.showMore}
        onClose={tools.leavePanel}
      />
    </Animated.View>
  )
}

const styles = StyleSheet.create({ panel: { position: 'absolute', left: 0, right: 0, bottom: 0 } })
