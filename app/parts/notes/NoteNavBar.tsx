import { AppText } from '@fendles/design'
import { CaretLeftIcon, CheckIcon, MoreIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { screenColumn } from '../../base/frame/chrome/screenColumn'

type Props = {
  /** The note's title after it has scrolled out of view, or progress such as "Copying note…". */
  title?: string | null
  /** Temporarily shown instead of the title. */
  news?: ReactNode
  /** Draws a line below the bar. Set while the page is scrolled down. */
  edge?: boolean
  onBack(): void
  /** If set, a button with a check mark replaces "More". */
  onDone?(): void
  /** For screen readers. */
  doneLabel?: string
  onMore?(): void
  /** Shown before the button at the end. */
  children?: ReactNode
}

/** Transparent, so that the page extends to the top of the window. */
export function NoteNavBar({ title, edge = false, onBack, onDone, onMore, ...props }: Props) {
  const { top } = useSafeAreaInsets()
  const { color } = useTheme()
  return (
    <View
      style={[styles.edge, { paddingTop: top, borderColor: edge ? color.hairline : 'transparent' }]}
    >
      <View style={styles.row}>
        <PlainPressable
          target="glyph"
          aria-label="Back"
          onPress={onBack}
          style={styles.mark}
          testID="note-back"
        >
          <CaretLeftIcon color={color.ink} size={icon.row} />
        </PlainPressable>
        <View style={styles.centre}>
          {props.news}
          {title && !props.news && (
            <Animated.View
              entering={FadeIn.duration(120)}
              exiting={FadeOut.duration(120)}
              style={styles.title}
            >
              <AppText type="headline" numberOfLines={1}>
                {title}
              </AppText>
            </Animated.View>
          )}
        </View>
        {props.children}
        <View style={styles.mark}>
          {onDone && <DoneMark label={props.doneLabel ?? 'Save edits'} onPress={onDone} />}
          {onMore && !onDone && (
            <PlainPressable
              target="glyph"
              aria-label="More"
              onPress={onMore}
              testID="note-more-mark"
            >
              <MoreIcon color={color.ink} size={icon.row} />
            </PlainPressable>
          )}
        </View>
      </View>
    </View>
  )
}

function DoneMark({ label, onPress }: { label: string; onPress(): void }) {
  const { accent, onAccent } = useTheme().color
  return (
    <Animated.View entering={FadeIn.duration(120)} exiting={FadeOut.duration(120)}>
      <SurfacePressable
        aria-label={label}
        onPress={onPress}
        surface={() => [styles.done, { backgroundColor: accent }]}
        testID="note-done"
      >
        <CheckIcon color={onAccent} size={icon.mark} />
      </SurfacePressable>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  // Always there, so that the page below keeps its height.
  edge: { borderBottomWidth: StyleSheet.hairlineWidth },
  row: {
    ...screenColumn,
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    // Aligns the icons with the text below.
    paddingLeft: 6,
    paddingRight: 18,
  },
  mark: { width: size.control, alignItems: 'center', justifyContent: 'center' },
  centre: { flex: 1, alignItems: 'center', paddingHorizontal: space.s3 },
  // A long title ends before the next button.
  title: { maxWidth: '100%' },
  done: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
