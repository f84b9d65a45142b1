import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { putKeyboardAway } from '@fendles/design/keyboard/putKeyboardAway'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { SheetModalContainer } from '@fendles/design/sheets/SheetModalContainer'
import { useId, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureDetector } from 'react-native-gesture-handler'
import Animated, {
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
} from 'react-native-reanimated'
import { BoxDim } from '../../quick-add/BoxDim'
import type { ComposerView } from '../composerViews'
import { NotePage } from '../NotePage'
import { SheetDockContent } from './SheetDockContent'
import { SheetGrabBand } from './SheetGrabBand'
import { SheetPaper } from './SheetPaper'
import type { useComposerSurface } from './useComposerSurface'
import { useNotePagePullDown } from './useNotePagePullDown'
import { useNoteSheetDrag } from './useNoteSheetDrag'
import { useSheetFrame } from './useSheetFrame'

type Props = { composer: ComposerView; surface: ReturnType<typeof useComposerSurface> }

/** How far below its place the sheet is while it comes and goes. */
const RISE = 24

/** A composer over the dimmed screen: a sheet on the keyboard, which a finger pulls up to a page. */
export function NoteComposerLayer({ composer, surface }: Props) {
  const { state, dispatch, editor } = composer
  const { presence, slide, isLeaving, hasDim } = surface
  const isDocked = state.size === 'sheet'
  const isPage = state.size === 'page'
  const titleId = useId()
  const reduced = useReducedMotion()
  const dock = useHeight()
  const textTop = useSharedValue(0)
  // Under the finger the sheet mustn't move by itself, though a title comes with the larger page.
  const [textHeight, setTextHeight] = useState(editor.textHeight)
  if (isDocked && textHeight !== editor.textHeight) setTextHeight(editor.textHeight)

  /** By a finger, which may still let it fall back: its scrolled words then have to be as they were. */
  const [isPulled, setPulled] = useState(false)
  const heights = { textHeight: textHeight, dockHeight: dock.height, pageTextTop: textTop }
  const { room, frame, growth, visibleHeight } = useSheetFrame(heights)
  const sunk = useDerivedValue(() => slide.get() + (reduced ? 0 : RISE * (1 - presence.get())))
  const barOpacity = useDerivedValue(() => frame.get().barOpacity)
  const dockStyle = useAnimatedStyle(() => {
    const { dockTop, dockOpacity } = frame.get()
    return { opacity: dockOpacity, transform: [{ translateY: dockTop + sunk.get() }] }
  })

  const followsFinger = state.phase === 'open' && !state.saving
  const drag = useNoteSheetDrag({
    enabled: followsFinger,
    room,
    growth,
    onGrow() {
      setPulled(true)
      dispatch({ type: 'dragStart' })
    },
    onSettled(size) {
      setPulled(false)
      dispatch({ type: 'settled', size })
    },
    onKeyboardDown: putKeyboardAway,
  })
  const pullDown = useNotePagePullDown({
    enabled: followsFinger,
    slide,
    onThrown(speed) {
      surface.throwAt(speed)
      dispatch({ type: 'back' })
    },
  })
  const growByTap = () => {
    // A mouse that lets go of the sheet clicks it as well.
    if (growth.get() !== 0) return
    dispatch({ type: 'grabBarTap' })
    drag.grow()
  }
  const goBack = () => {
    dispatch({ type: 'androidBack' })
    return true
  }
  return (
    <SheetModalContainer fade={presence} titleId={titleId} onBack={goBack} isLeaving={isLeaving}>
      {hasDim && <BoxDim onPress={() => dispatch({ type: 'dimTouch' })} />}
      <GestureDetector gesture={isPage ? pullDown : drag.gesture}>
        <View aria-hidden={isLeaving} style={styles.layer}>
          <View id={titleId} aria-label="New note" />
          <SheetPaper
            frame={frame}
            sunk={sunk}
            opacity={presence}
            visibleHeight={isDocked || isPulled ? visibleHeight : null}
            band={!isPage && <SheetGrabBand onPress={growByTap} />}
          >
            <NotePage composer={composer} presentation={{ textTop, barOpacity }} />
          </SheetPaper>
          {!isPage && (
            <Animated.View {...dock.props} style={[styles.dock, dockStyle]}>
              <SheetDockContent
                {...composer.sheet}
                draft={editor.text}
                voice={composer.voice}
                onAddFiles={() => composer.addFiles()}
              />
            </Animated.View>
          )}
        </View>
      </GestureDetector>
    </SheetModalContainer>
  )
}

const styles = StyleSheet.create({
  // Beside the sheet, the dim takes the touches.
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  dock: { position: 'absolute', top: 0, left: 0, right: 0 },
})
