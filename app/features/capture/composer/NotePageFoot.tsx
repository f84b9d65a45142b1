import { useMovingFootSignal } from '@fendles/app/base/frame/chrome/footSignal'
import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { useFootMessages } from '@fendles/app/base/frame/useFootMessages'
import { DockedPanel } from '@fendles/app/parts/editor/tools/DockedPanel'
import { noteToolButtons } from '@fendles/app/parts/editor/tools/noteToolButtons'
import { ToolPill } from '@fendles/app/parts/editor/tools/ToolPill'
import type { NoteToolsState } from '@fendles/app/parts/editor/tools/useNoteTools'
import { usePanelRise } from '@fendles/app/parts/editor/tools/usePanelRise'
import { DraftRecorder } from '@fendles/app/parts/voice/DraftRecorder'
import { DraftRecordings } from '@fendles/app/parts/voice/DraftRecordings'
import { spokenDraft } from '@fendles/app/parts/voice/spokenDraft'
import type { RecorderOnScreen } from '@fendles/app/parts/voice/useNoteRecorder'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useReanimatedKeyboardAnimation } from 'react-native-keyboard-controller'
import Animated, { useAnimatedStyle, useDerivedValue } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { CaptureChips } from '../chips/CaptureChips'
import { DraftFiles } from '../files/DraftFiles'

type Props = {
  draft: NoteDraft
  voice: RecorderOnScreen
  tools: NoteToolsState
  focusText(): void
  onAddFiles(): void
  onAiActions(): void
}

export function NotePageFoot({ draft, voice, tools, focusText, ...actions }: Props) {
  const { bottom: safeBottom } = useSafeAreaInsets()
  const keyboard = useReanimatedKeyboardAnimation()
  const { panel, lastKeyboardHeight } = usePanelRise(tools.covered.panelHeight)
  const rise = useDerivedValue(() =>
    Math.max(0, -keyboard.height.get() - safeBottom, panel.get() - safeBottom),
  )
  const raised = useAnimatedStyle(() => ({ transform: [{ translateY: -rise.get() }] }))
  const foot = useHeight()
  useFootMessages()
  useMovingFootSignal(() => {
    'worklet'
    return foot.height === 0 ? null : foot.height + rise.get()
  })
  const buttons = noteToolButtons({
    tools,
    ...actions,
    onRecord: () => voice.start(() => spokenDraft(draft)),
  })
  return (
    <>
      <Animated.View
        {...foot.props}
        {...keepTextFocus}
        style={[screenColumn, { paddingBottom: safeBottom + space.s2 }, raised]}
      >
        <DraftFiles draft={draft} />
        <DraftRecordings draft={draft} />
        <CaptureChips draft={draft} focusText={focusText} />
        {voice.state ? (
          <DraftRecorder {...voice} state={voice.state} />
        ) : (
          <View style={styles.pill}>
            <ToolPill hasSelection={tools.hasSelection} buttons={buttons} />
          </View>
        )}
      </Animated.View>
      <DockedPanel tools={tools} minHeight={lastKeyboardHeight} />
    </>
  )
}

const styles = StyleSheet.create({
  pill: { paddingHorizontal: layout.gutter, paddingTop: space.s2 },
})
