import { keyPointText } from '@fendles/app/parts/notes/addedText'
import { plainText } from '@fendles/core/note-text/plainText'
import type { SourceSummary as Summary } from '@fendles/core/wire/noteSource'
import { formatClock } from '@fendles/core/wording/formatClock'
import { AppText } from '@fendles/design'
import { SparklesIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { PlusButton } from '../kit/PlusButton'
import { MarkedRow } from './MarkedRow'
import { linkableMoment } from './sourcePlayback'

type Props = {
  summary: Summary
  url: string
  onSeek: ((startSec: number) => void) | null
  onAdd(markdown: string): void
}

export function SourceSummary({ summary, url, onSeek, onAdd }: Props) {
  const { accent } = useTheme().color
  const gist = plainText(summary.gist ?? '').trim()
  const keyPoints = summary.keyPoints
    .map((point) => ({ ...point, text: plainText(point.text).trim() }))
    .filter(({ text }) => text !== '')
    .map((point, index) => ({ ...point, number: index + 1 }))
  return (
    <>
      {gist !== '' && (
        <View style={styles.gist}>
          <SparklesIcon color={accent} size={icon.row} />
          <AppText type="callout" style={styles.text}>
            {gist}
          </AppText>
        </View>
      )}
      {keyPoints.map(({ number, text, startSec }) => {
        const canSeek = startSec !== null && onSeek !== null
        return (
          <MarkedRow
            key={number}
            label={text}
            mark={String(number)}
            widestMark={String(keyPoints.length)}
            markColor={accent}
            trailing={
              <PlusButton
                label={`Add “${text}” to the note`}
                onPress={() =>
                  onAdd(keyPointText(text, canSeek ? linkableMoment(url, startSec) : null))
                }
              />
            }
            onPress={canSeek ? () => onSeek(startSec) : undefined}
            last={number === keyPoints.length}
          >
            <AppText type="callout">{text}</AppText>
            {canSeek && (
              <AppText type="caption" color={accent} tabular>
                {formatClock(startSec)}
              </AppText>
            )}
          </MarkedRow>
        )
      })}
    </>
  )
}

const styles = StyleSheet.create({
  gist: {
    flexDirection: 'row',
    gap: space.s2,
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s3,
  },
  text: { flex: 1 },
})
