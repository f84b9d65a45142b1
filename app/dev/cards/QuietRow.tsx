import { AppText } from '@fendles/design'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { CardPress } from './CardPress'
import { MetaOrWork } from './MetaOrWork'
import { metaWithTasks, type NoteCardSample } from './noteCardSample'

/** The design “Quiet”: a row with the title, and the fendle's colour as a small mark. */
export function QuietRow({ sample }: { sample: NoteCardSample }) {
  const theme = useTheme()
  const { hairline, pressed } = theme.color
  const { pigment } = sample
  return (
    <CardPress
      sample={sample}
      surface={(isPressed) => [
        styles.row,
        { borderColor: hairline },
        isPressed && { backgroundColor: pressed },
      ]}
    >
      <View style={styles.body}>
        <AppText type="name" numberOfLines={1}>
          {sample.title}
        </AppText>
        <MetaOrWork sample={sample} meta={metaWithTasks(sample)} />
      </View>
      {pigment && (
        <View style={[styles.mark, { backgroundColor: fendleMark(theme, pigment.fill) }]} />
      )}
    </CardPress>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingVertical: 9,
    borderBottomWidth: 1,
  },
  body: { flex: 1, gap: 2 },
  mark: { width: 8, height: 8, borderRadius: 2 },
})
