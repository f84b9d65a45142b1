import type { PreviewLine } from '@fendles/core/note-text/previewLines'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { LineLead } from '../../parts/notes/LineLead'

const MAX_PARAGRAPH_LINES = 6
/** At normal text size. A taller preview would push the first fendles off the screen. */
const MAX_HEIGHT = 148

export function NotePreviewLines({ lines }: { lines: readonly PreviewLine[] }) {
  const maxHeight = MAX_HEIGHT * Math.min(useFontScale(), MAX_FONT_SIZE_MULTIPLIER)
  return (
    <View style={[styles.lines, { maxHeight }]}>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may have the same text
        <Line key={index} line={line} />
      ))}
    </View>
  )
}

function Line({ line }: { line: PreviewLine }) {
  const { ink, secondary } = useTheme().color
  if (line.kind === 'heading')
    return (
      <AppText type="callout" numberOfLines={2} style={[styles.line, styles.heading]}>
        {line.text}
      </AppText>
    )
  const isDone = line.kind === 'task' && line.isDone
  return (
    <View style={[styles.line, styles.row]}>
      <LineLead line={line} type="callout" />
      <AppText
        type="callout"
        color={line.kind === 'words' || isDone ? secondary : ink}
        numberOfLines={line.kind === 'words' ? MAX_PARAGRAPH_LINES : 2}
        style={[styles.text, isDone && styles.done]}
      >
        {line.text}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  // Lines that don't fit wrap into a second column, which is hidden.
  lines: { flexWrap: 'wrap', overflow: 'hidden', rowGap: 4 },
  line: { width: '100%' },
  row: { flexDirection: 'row' },
  text: { flex: 1 },
  heading: { fontFamily: families.sansSemiBold, paddingTop: 4 },
  done: { textDecorationLine: 'line-through' },
})
