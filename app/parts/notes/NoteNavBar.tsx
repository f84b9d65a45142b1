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
  /** The note's title, once its own line has gone under the bar. */
  title?: string | null
  /** Stands in the title's place for a while. */
  news?: ReactNode
  /** Parts the bar from words that lie under it. */
  edge?: boolean
  onBack(): void
  /** There while the person writes: puts the keyboard away. */
  onDone?(): void
  /** What a screen reader says for it. */
  doneLabel?: string
  onMore?(): void
  /** Stands before the mark at the end. */
  children?: ReactNode
}

/** The bar over a note. It has no ground of its own, so that the page begins at the window's top. */
export function NoteNavBar({ title, edge = false, onBack, onDone, onMore, ...props }: Props) {
  const { top } = useSafeAreaInsets()
  const { color } = useTheme()
  return (
    <View style={[{ paddingTop: top }, edge && [styles.edge, { borderColor: color.hairline }]]}>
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
  edge: { borderBottomWidth: StyleSheet.hairlineWidth },
  row: {
    ...screenColumn,
    height: 44,
    flexDirection: 'row',
    alignItems: 'center',
    // The glyphs begin and end where the words do.
    paddingLeft: 6,
    paddingRight: 18,
  },
  mark: { width: size.control, alignItems: 'center', justifyContent: 'center' },
  centre: { flex: 1, alignItems: 'center', paddingHorizontal: space.s3 },
  // A long one ends where the next mark begins.
  title: { maxWidth: '100%' },
  done: {
    width: 32,
    height: 32,
    borderRadius: 16,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
