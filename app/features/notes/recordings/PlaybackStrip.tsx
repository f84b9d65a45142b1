import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { recordingPlayer } from '@fendles/app/parts/voice/player/recordingPlayer'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { formatClock, spokenMoment } from '@fendles/core/wording/formatClock'
import { AppText } from '@fendles/design'
import { PauseIcon, PlayIcon, SyncIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { RecordingWaveform } from './RecordingWaveform'
import { usePlayback, usePlayedNote } from './usePlayback'

/** The player for a note's recordings. It stays visible above the text and the cards. */
export function PlaybackStrip({ noteId }: { noteId: NoteId }) {
  const { secondary } = useTheme().color
  const note = usePlayedNote(noteId)
  const { phase, seconds, totalSeconds, isBegun } = usePlayback(note)
  const { recordings } = note
  if (recordings.length === 0) return null

  function seek(to: number): void {
    if (isBegun) recordingPlayer.seek(to)
    else recordingPlayer.play(note, to)
  }

  const isPlaying = phase === 'playing' || phase === 'loading'
  const isOnlyHere = recordings.some(({ upload }) => upload !== null)
  return (
    <View role="group" aria-label="Recording" style={styles.strip} testID="recording-strip">
      <PlayButton
        isPlaying={isPlaying}
        isLoading={phase === 'loading'}
        totalSeconds={totalSeconds}
        onPress={() => (isPlaying ? recordingPlayer.pause() : recordingPlayer.play(note))}
      />
      {phase === 'missing' ? (
        <AppText type="footnote" color={secondary} role="alert" style={styles.missing}>
          {MISSING}
        </AppText>
      ) : (
        <RecordingWaveform
          recordings={recordings}
          seconds={seconds}
          totalSeconds={totalSeconds}
          onSeek={seek}
        />
      )}
      {isOnlyHere && (
        <View accessible role="img" aria-label="Only on this phone">
          <SyncIcon color={secondary} size={icon.caret} />
        </View>
      )}
      <AppText type="footnote" color={secondary} tabular aria-hidden>
        {formatClock(isPlaying ? seconds : totalSeconds)}
      </AppText>
    </View>
  )
}

const MISSING = failure({ verb: 'get', object: 'the sound', detail: 'try again later' })

type ButtonProps = {
  isPlaying: boolean
  isLoading: boolean
  totalSeconds: number
  onPress(): void
}

function PlayButton({ isPlaying, isLoading, totalSeconds, onPress }: ButtonProps) {
  const { accent, accentSoft } = useTheme().color
  const breathing = useWorkingBreath(isLoading)
  const Glyph = isPlaying ? PauseIcon : PlayIcon
  return (
    <PlainPressable
      target="glyph"
      aria-label={isPlaying ? 'Pause' : `Play recording, ${spokenMoment(totalSeconds)}`}
      aria-busy={isLoading}
      onPress={onPress}
      style={[styles.button, { backgroundColor: accentSoft }]}
    >
      <Animated.View style={breathing}>
        <Glyph color={accent} size={icon.row} />
      </Animated.View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  strip: {
    ...screenColumn,
    minHeight: 44,
    marginBottom: space.s1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
  },
  missing: { flex: 1 },
  button: {
    width: size.control,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
})
