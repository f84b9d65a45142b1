import { AppText } from '@fendles/design'
import { PauseIcon, PlayIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { Image } from 'expo-image'
import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'

/** On a recipe's page, a clip is a `thumb` until it plays `inline`. `cook` is for cooking mode. */
export type ClipSize = 'thumb' | 'inline' | 'cook'

type Props = {
  size: ClipSize
  /** The clip's first picture, or undefined while it isn't known. */
  still: string | undefined
  video?: ReactNode
  mark: 'play' | 'pause' | 'busy'
  problem?: string | null
  /** How much has been played, from 0 to 1. */
  progress?: number
  label: string
  onPress(): void
  testID: string
}

export function ClipFrame({ size, still, video, mark, problem, progress, ...button }: Props) {
  const { well, accent, card } = useTheme().color
  const isSmall = size === 'thumb'
  return (
    <PlainPressable
      target="chip"
      aria-label={button.label}
      onPress={button.onPress}
      testID={button.testID}
      style={[styles.frame, styles[size], { backgroundColor: well }]}
    >
      {still && <Image source={{ uri: still }} contentFit="cover" style={styles.layer} />}
      {video}
      <View style={[styles.mark, isSmall && styles.smallMark, { backgroundColor: card }]}>
        <Mark mark={mark} size={isSmall ? icon.caret : icon.tool} />
      </View>
      {problem && !isSmall && (
        <AppText type="footnote" style={[styles.problem, { backgroundColor: card }]}>
          {problem}
        </AppText>
      )}
      {progress !== undefined && !isSmall && (
        <View style={[styles.track, { backgroundColor: card }]}>
          <View style={[styles.played, { backgroundColor: accent, width: `${progress * 100}%` }]} />
        </View>
      )}
    </PlainPressable>
  )
}

function Mark({ mark, size }: { mark: Props['mark']; size: number }) {
  const { ink } = useTheme().color
  if (mark === 'busy') return <ActivityIndicator size="small" color={ink} />
  const Drawing = mark === 'play' ? PlayIcon : PauseIcon
  return <Drawing color={ink} size={size} />
}

const styles = StyleSheet.create({
  frame: { overflow: 'hidden', alignItems: 'center', justifyContent: 'center' },
  thumb: { width: 72, height: 72, borderRadius: radius.md },
  inline: { width: '100%', aspectRatio: 16 / 10, borderRadius: radius.lg },
  cook: { width: '100%', aspectRatio: 16 / 10, maxHeight: 380, borderRadius: radius.xl },
  layer: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  mark: {
    width: 52,
    height: 52,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
    opacity: 0.85,
  },
  smallMark: { width: 28, height: 28 },
  problem: {
    position: 'absolute',
    left: space.s3,
    bottom: space.s6,
    paddingHorizontal: space.s2,
    paddingVertical: space.s1,
    borderRadius: radius.sm,
  },
  track: {
    position: 'absolute',
    left: space.s3,
    right: space.s3,
    bottom: space.s3,
    height: 4,
    overflow: 'hidden',
    borderRadius: radius.pill,
  },
  played: { height: '100%' },
})
