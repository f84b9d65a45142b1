import { AppText } from '@fendles/design'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { duration } from '@fendles/design/motion/motion'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle, useSharedValue, withTiming } from 'react-native-reanimated'

type Props = {
  level: number
  title: string
  titleStyle?: TextStyleName
  fact?: string | null
  meta?: string
  /** Undefined if the row can't be unfolded. */
  isOpen?: boolean
  accessibilityLabel?: string
  onPress?(): void
  testID?: string
}

export function TreeLine({ level, title, isOpen, onPress, ...props }: Props) {
  const { titleStyle = 'subhead', fact, meta, accessibilityLabel, testID } = props
  const { ink, secondary, tertiary, hairline } = useTheme().color
  const left = level * INDENT
  const content = (
    <>
      <View style={styles.caret}>
        {isOpen !== undefined && <Caret isOpen={isOpen} color={tertiary} />}
      </View>
      <View style={styles.text}>
        <AppText type={titleStyle} color={onPress ? ink : secondary} numberOfLines={3}>
          {title}
        </AppText>
        {fact && (
          <AppText type="footnote" color={secondary} numberOfLines={3}>
            {fact}
          </AppText>
        )}
      </View>
      {meta !== undefined && (
        <AppText type="footnote" color={secondary} style={styles.meta}>
          {meta}
        </AppText>
      )}
      <RowSeparator color={hairline} left={left + CARET_SLOT} right={0} />
    </>
  )
  const style = [styles.line, { paddingLeft: left }]
  if (!onPress) {
    return (
      <View testID={testID} style={style}>
        {content}
      </View>
    )
  }
  return (
    <PlainPressable
      target="row"
      onPress={onPress}
      aria-expanded={isOpen}
      aria-label={accessibilityLabel ?? [title, meta].filter(Boolean).join(', ')}
      testID={testID}
      style={style}
    >
      {content}
    </PlainPressable>
  )
}

function Caret({ isOpen, color }: { isOpen: boolean; color: string }) {
  const reduced = useReducedMotion()
  const rotation = useSharedValue(isOpen ? 90 : 0)
  useEffect(() => {
    const degrees = isOpen ? 90 : 0
    rotation.set(reduced ? degrees : withTiming(degrees, { duration: duration.fadeIn }))
  }, [rotation, isOpen, reduced])
  const style = useAnimatedStyle(() => ({ transform: [{ rotate: `${rotation.get()}deg` }] }))
  return (
    <Animated.View style={[styles.turning, style]}>
      <CaretRightIcon color={color} size={icon.caret} />
    </Animated.View>
  )
}

const INDENT = 20
const CARET_SLOT = 24

const styles = StyleSheet.create({
  line: {
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    paddingVertical: space.s2 + 2,
  },
  caret: { width: CARET_SLOT },
  turning: { alignSelf: 'flex-start' },
  text: { flex: 1, gap: 2 },
  meta: { marginLeft: space.s3, textAlign: 'right' },
})
