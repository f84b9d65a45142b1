import { usePagePicture } from '@fendles/app/parts/files/usePagePicture'
import { formatClock } from '@fendles/core/wording/formatClock'
import { AppText } from '@fendles/design'
import { withAlpha } from '@fendles/design/colour/colourText'
import { PlayIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import type { VideoBlock } from './mediaPlan'
import { PlayingVideo } from './PlayingVideo'
import type { PlayRequest, SourcePlayer } from './useSourcePlayer'

type Props = {
  block: VideoBlock
  site: string
  player: SourcePlayer
}

/** Only the poster is loaded until the person plays the video. */
export function SourceVideo({ block, site, player }: Props) {
  const [failedRequest, setFailedRequest] = useState<PlayRequest | null>(null)
  const { video, plays } = block
  const request = player.request?.videoId === block.key ? player.request : null
  const hasFailed = request !== null && request === failedRequest
  if (request && !hasFailed && video.url) {
    return (
      <PlayingVideo
        url={video.url}
        request={request}
        onFailed={() => setFailedRequest(request)}
        style={[styles.box, { aspectRatio: shapeOf(block) }]}
      />
    )
  }
  return (
    <VideoCover
      block={block}
      label={plays === 'here' ? 'Play the video' : `Watch on ${site}`}
      problem={hasFailed ? 'Couldn’t play it' : null}
      onPress={() => player.play(block)}
    />
  )
}

/** Taller videos are shown in a box of this shape, so that the text below them stays visible. */
const MIN_ASPECT_RATIO = 4 / 5

function shapeOf({ video, poster }: VideoBlock): number {
  const sized = [video, poster].find((entry) => entry?.width && entry.height)
  if (!sized?.width || !sized.height) return 16 / 9
  return Math.max(sized.width / sized.height, MIN_ASPECT_RATIO)
}

type CoverProps = {
  block: VideoBlock
  label: string
  problem: string | null
  onPress(): void
}

function VideoCover({ block, label, problem, onPress }: CoverProps) {
  const { card, ink, wellDeep } = useTheme().color
  const { poster, durationSec } = block
  const { uri, ...events } = usePagePicture(poster?.url)
  const badge = { backgroundColor: withAlpha(card, 0.9) }
  return (
    <PlainPressable
      target="row"
      onPress={onPress}
      aria-label={label}
      style={[
        styles.box,
        { backgroundColor: wellDeep },
        uri ? { aspectRatio: shapeOf(block) } : styles.withoutPoster,
      ]}
    >
      {uri !== null && (
        <Image {...events} source={{ uri }} resizeMode="cover" style={StyleSheet.absoluteFill} />
      )}
      <View style={[styles.play, badge]}>
        <PlayIcon color={ink} size={icon.tab} />
      </View>
      {!uri && <AppText type="subhead">{label}</AppText>}
      {durationSec !== null && (
        <AppText type="caption" tabular style={[styles.badge, styles.start, badge]}>
          {formatClock(durationSec)}
        </AppText>
      )}
      {problem !== null && (
        <AppText type="caption" role="alert" style={[styles.badge, styles.end, badge]}>
          {problem}
        </AppText>
      )}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  box: {
    width: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    overflow: 'hidden',
  },
  withoutPoster: { gap: space.s2, paddingVertical: space.s8 },
  play: {
    width: size.capture,
    height: size.capture,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  badge: {
    position: 'absolute',
    bottom: space.s2,
    paddingHorizontal: space.s2,
    paddingVertical: 2,
    borderRadius: radius.sm,
    overflow: 'hidden',
  },
  start: { left: space.s2 },
  end: { right: space.s2 },
})
