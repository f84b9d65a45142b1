import { recordingPlayer } from '@fendles/app/parts/voice/player/recordingPlayer'
import {
  type SpokenParagraph as Paragraph,
  type Speaker,
  wordAt,
} from '@fendles/core/recordings/spokenParagraphs'
import type { RecordingWord } from '@fendles/core/recordings/transcriptWord'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useContext, useEffect, useRef, useSyncExternalStore } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import { CardFollowContext } from '../cards/kit/cardFollow'
import { PeekRow } from '../cards/kit/PeekRow'

type Props = {
  recordingId: string
  /** All words of the recording, not only this paragraph's. */
  words: readonly RecordingWord[]
  paragraph: Paragraph
  onPlay(seconds: number): void
  onName(speaker: Speaker): void
}

/** Each paragraph subscribes to the player, because otherwise every spoken word would redraw the whole transcript. */
export function SpokenParagraph({ recordingId, words, paragraph, onPlay, onName }: Props) {
  const { accentSoft, secondary } = useTheme().color
  const { start, end, speaker } = paragraph
  const playedIndex = useSyncExternalStore(recordingPlayer.subscribe, () => {
    const index = heardWordIndex(recordingId, words)
    return index >= start && index < end ? index : null
  })
  const view = useRef<HostInstance>(null)
  const follow = useContext(CardFollowContext)
  useEffect(() => {
    const down = playedIndex === null ? null : (playedIndex - start) / (end - start)
    if (down !== null && view.current) void follow?.(view.current, down)
  }, [playedIndex, follow, start, end])
  return (
    <PeekRow>
      <View ref={view} testID="spoken-paragraph">
        {speaker && (
          <PlainPressable
            target="chip"
            aria-label={`Name ${speaker.name || speaker.numbered}`}
            onPress={() => onName(speaker)}
            style={styles.speaker}
          >
            <AppText type="footnote" color={secondary}>
              {speaker.name || speaker.numbered}
            </AppText>
          </PlainPressable>
        )}
        <AppText type="callout">
          {words.slice(start, end).map((word, index) => {
            const isSpoken = word.type !== 'spacing'
            const isHeard = start + index === playedIndex
            return (
              <AppText
                // biome-ignore lint/suspicious/noArrayIndexKey: a word is identified by its position
                key={index}
                onPress={isSpoken ? () => onPlay(word.start) : undefined}
                style={isHeard && [styles.heard, { backgroundColor: accentSoft }]}
              >
                {word.text}
              </AppText>
            )
          })}
        </AppText>
      </View>
    </PeekRow>
  )
}

/** -1 if the player is in another recording or before the first word. */
function heardWordIndex(recordingId: string, words: readonly RecordingWord[]): number {
  const at = recordingPlayer.getSnapshot()?.at
  return at?.recordingId === recordingId ? wordAt(words, at.seconds) : -1
}

const styles = StyleSheet.create({
  speaker: { alignSelf: 'flex-start' },
  heard: { borderRadius: 3 },
})
