import {
  type DrawnRecording,
  WAVEFORM,
  waveformBars,
} from '@fendles/app/parts/voice/player/waveformBars'
import { spokenMoment } from '@fendles/core/wording/formatClock'
import { withAlpha } from '@fendles/design/colour/colourText'
import { SlideTrack } from '@fendles/design/controls/SlideTrack'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'

const STEP_SECONDS = 5
/** The opacity of the part that hasn't been played yet. With a higher one, the progress would be hard to see. */
const UNPLAYED_OPACITY = 0.5

type Props = {
  recordings: readonly DrawnRecording[]
  seconds: number
  totalSeconds: number
  onSeek(seconds: number): void
}

export function RecordingWaveform({ recordings, seconds, totalSeconds, onSeek }: Props) {
  const { accent, tertiary } = useTheme().color
  const [barCount, setBarCount] = useState(0)
  const [secondsAtFinger, setSecondsAtFinger] = useState<number | null>(null)
  const shownSeconds = secondsAtFinger ?? seconds
  const part = totalSeconds > 0 ? within(shownSeconds / totalSeconds) : 0
  const bars = waveformBars(recordings, barCount)

  const secondsAt = (x: number, width: number) => within(x / width) * totalSeconds
  function finish(x: number, width: number): void {
    setSecondsAtFinger(null)
    onSeek(secondsAt(x, width))
  }
  return (
    <SlideTrack
      label="Position"
      max={Math.round(totalSeconds)}
      now={Math.round(shownSeconds)}
      nowText={spokenMoment(shownSeconds)}
      onSlide={(x, width) => setSecondsAtFinger(secondsAt(x, width))}
      onSlideEnd={finish}
      onStep={(direction) => onSeek(seconds + direction * STEP_SECONDS)}
      style={styles.track}
    >
      <View
        onLayout={({ nativeEvent }) =>
          setBarCount(
            Math.floor(
              (nativeEvent.layout.width + WAVEFORM.gap) / (WAVEFORM.barWidth + WAVEFORM.gap),
            ),
          )
        }
      >
        <Bars bars={bars} color={withAlpha(tertiary, UNPLAYED_OPACITY)} />
        <View style={[styles.heard, { width: `${part * 100}%` }]}>
          <Bars bars={bars} color={accent} />
        </View>
      </View>
    </SlideTrack>
  )
}

const within = (part: number) => Math.min(Math.max(0, part), 1)

function Bars({ bars, color }: { bars: (number | null)[]; color: string }) {
  return (
    <View style={styles.bars}>
      {bars.map((level, index) => (
        <View
          // biome-ignore lint/suspicious/noArrayIndexKey: a bar is identified by its position
          key={index}
          style={[
            styles.bar,
            level !== null && {
              height: Math.max(WAVEFORM.barWidth, level * WAVEFORM.height),
              backgroundColor: color,
            },
          ]}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  track: { flex: 1, justifyContent: 'center', minHeight: 44 },
  bars: { height: WAVEFORM.height, flexDirection: 'row', alignItems: 'center', gap: WAVEFORM.gap },
  bar: { width: WAVEFORM.barWidth, flexShrink: 0, borderRadius: WAVEFORM.barWidth / 2 },
  heard: { ...StyleSheet.absoluteFill, right: undefined, overflow: 'hidden' },
})
