import type { PreviewLine } from '@fendles/core/note-text/previewLines'
import { AppText } from '@fendles/design'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

/** So that the first fendles show below. */
const HEIGHT = 148
const LONGEST_PARAGRAPH = 6

/** The lines of a note for which there is room. */
export function NotePreview({ lines }: { lines: readonly PreviewLine[] }) {
  return (
    <View style={styles.lines}>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same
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
      {line.kind === 'task' && (
        <Lead>
          <Box isDone={line.isDone} color={secondary} />
        </Lead>
      )}
      {line.kind === 'item' && (
        <Lead>
          {line.number === null ? (
            <View style={[styles.dot, { backgroundColor: secondary }]} />
          ) : (
            <AppText type="callout" color={secondary} tabular>{`${line.number}.`}</AppText>
          )}
        </Lead>
      )}
      <AppText
        type="callout"
        color={line.kind === 'words' || isDone ? secondary : ink}
        numberOfLines={line.kind === 'words' ? LONGEST_PARAGRAPH : 2}
        style={[styles.text, isDone && styles.done]}
      >
        {line.text}
      </AppText>
    </View>
  )
}

/** As high as the first line of the words behind it. */
function Lead({ children }: { children: ReactNode }) {
  return (
    <View style={styles.lead}>
      {children}
      <AppText type="callout">{'\u200b'}</AppText>
    </View>
  )
}

function Box({ isDone, color }: { isDone: boolean; color: string }) {
  return (
    <View style={[styles.box, { borderColor: color }]}>
      {isDone && <CheckIcon color={color} size={9} />}
    </View>
  )
}

const styles = StyleSheet.create({
  // What has no room moves to a second column, out of sight.
  lines: { maxHeight: HEIGHT, flexWrap: 'wrap', overflow: 'hidden', rowGap: 4 },
  line: { width: '100%' },
  row: { flexDirection: 'row' },
  lead: { minWidth: 22, flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start' },
  text: { flex: 1 },
  heading: { fontFamily: families.sansSemiBold, paddingTop: 4 },
  done: { textDecorationLine: 'line-through' },
  dot: { width: 5, height: 5, borderRadius: 2.5, marginHorizontal: 4.5 },
  box: {
    width: 14,
    height: 14,
    borderRadius: 7,
    borderWidth: 1.25,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
