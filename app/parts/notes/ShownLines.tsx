import type { PreviewLine } from '@fendles/core/note-text/previewLines'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { LineLead } from './LineLead'

type Props = { lines: readonly PreviewLine[]; areTakenOut?: boolean }

/** A whole text that can be read and selected, but not edited. */
export function ShownLines({ lines, areTakenOut = false }: Props) {
  const { ink, secondary } = useTheme().color
  return (
    <View style={styles.lines}>
      {lines.map((line, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two lines may say the same
        <View key={index} style={styles.line}>
          <LineLead line={line} type="body" />
          <AppText
            type="body"
            selectable
            color={areTakenOut ? secondary : ink}
            style={[
              styles.text,
              line.kind === 'heading' && styles.heading,
              areTakenOut && styles.takenOut,
            ]}
          >
            {line.text}
          </AppText>
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  lines: { gap: space.s2 },
  line: { flexDirection: 'row' },
  text: { flex: 1 },
  takenOut: { textDecorationLine: 'line-through' },
  heading: { fontFamily: families.sansSemiBold },
})
