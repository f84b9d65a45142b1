import { useCloseBeforePage } from '@fendles/design/layers/closeBeforePage'
import { useFocusTrap } from '@fendles/design/layers/useFocusTrap'
import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { useCountOpenSheet } from '@fendles/design/sheets/openSheetCount'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import { useEffect, useRef, useState } from 'react'
import { type HostInstance, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, {
  Easing,
  ReduceMotion,
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { captureUnfurledSignal } from '../chrome/frameChrome'
import { screenColumn } from '../chrome/screenColumn'
import { useScreenBack } from '../navigation/useScreenBack'
import { CaptureFab } from './CaptureFab'
import { CaptureUnfurlStack } from './CaptureUnfurlStack'
import type { CaptureDoor } from './captureDoors'
import { UNFURL_MS } from './unfurl'

export type Capture = { doors: CaptureDoor[]; onChoose(door: CaptureDoor): void }

/** The button for adding notes, tasks and other things, with the options that open above it. */
export function CaptureLayer({ doors, onChoose, bottom }: Capture & { bottom: number }) {
  const layer = useRef<HostInstance>(null)
  const [isOpen, setIsOpen] = useState(false)
  const { progress, isDrawn } = useUnfurl(isOpen)
  const close = () => setIsOpen(false)
  const [first, second] = doors
  const onlyDoor = second === undefined ? first : undefined
  const choose = (door: CaptureDoor) => {
    close()
    onChoose(door)
  }
  useScreenBack(isOpen, close)
  useCloseBeforePage(isOpen, close)
  const trap = useFocusTrap(layer, isOpen)
  // Moves messages to the top, so that they don't cover the options.
  useCountOpenSheet(isOpen)
  useEffect(() => {
    captureUnfurledSignal.set(isOpen)
    return () => captureUnfurledSignal.set(false)
  }, [isOpen])
  return (
    <View
      ref={layer}
      {...trap}
      tabIndex={-1}
      style={styles.layer}
      {...(isOpen && { role: 'dialog', 'aria-label': 'Add' })}
    >
      {isDrawn && <CaptureScrim isOpen={isOpen} progress={progress} onDismiss={close} />}
      <View style={[styles.column, { paddingBottom: bottom }]}>
        <View style={styles.button}>
          <CaptureFab
            isOpen={isOpen}
            progress={progress}
            onlyDoor={onlyDoor}
            onPress={() => (onlyDoor ? onChoose(onlyDoor) : setIsOpen(!isOpen))}
          />
        </View>
        {isDrawn && (
          <View aria-hidden={!isOpen} style={!isOpen && styles.closing}>
            <CaptureUnfurlStack doors={doors} progress={progress} onChoose={choose} />
          </View>
        )}
      </View>
    </View>
  )
}

type ScrimProps = { isOpen: boolean; progress: SharedValue<number>; onDismiss(): void }

function CaptureScrim({ isOpen, progress, onDismiss }: ScrimProps) {
  const { scrim } = useTheme().color
  const { height } = useWindowDimensions()
  const fading = useAnimatedStyle(() => ({ opacity: progress.get() }))
  return (
    <Animated.View
      aria-hidden={!isOpen}
      style={[styles.scrim, { height, backgroundColor: scrim }, fading, !isOpen && styles.closing]}
    >
      <Pressable
        role="button"
        aria-label="Close the capture menu"
        testID="capture-scrim"
        tabIndex={-1}
        onPress={onDismiss}
        style={StyleSheet.absoluteFill}
      />
    </Animated.View>
  )
}

/** `isDrawn` stays true until the closing animation has ended. */
function useUnfurl(isOpen: boolean) {
  const progress = useSharedValue(isOpen ? 1 : 0)
  const [isDrawn, setIsDrawn] = useState(isOpen)
  if (isOpen && !isDrawn) setIsDrawn(true)

  useEffect(() => {
    // With reduced motion, `unfurledDoor` only fades the buttons. That fade should still play.
    const reduceMotion = ReduceMotion.Never
    const duration = UNFURL_MS[isOpen ? 'open' : 'close']
    const timing = { duration, easing: Easing.bezier(...EASING_BEZIERS.easeOut), reduceMotion }
    const arrive = withTiming(isOpen ? 1 : 0, timing, (isDone) => {
      if (isDone && !isOpen) scheduleOnRN(setIsDrawn, false)
    })
    progress.set(arrive)
  }, [isOpen, progress])
  return { progress, isDrawn }
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', left: 0, right: 0, bottom: 0, pointerEvents: 'box-none' },
  scrim: { position: 'absolute', left: 0, right: 0, bottom: 0 },
  closing: { pointerEvents: 'none' },
  column: {
    ...screenColumn,
    // Reversed, so that Tab moves from the button to the options above it.
    flexDirection: 'column-reverse',
    alignItems: 'flex-end',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    pointerEvents: 'box-none',
  },
  button: { height: size.tabPill, justifyContent: 'center' },
})
