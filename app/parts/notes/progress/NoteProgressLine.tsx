import { AppText } from '@fendles/design'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { type NoteProgress, noteProgressWording } from './noteProgress'

type Props = { progress: NoteProgress; color: string }

/** Text with a ring, or with a pulsing dot once the server has the note. */
export function NoteProgressLine({ progress, color }: Props) {
  const isSorting = progress.kind === 'sorting'
  const breathing = useWorkingBreath(isSorting)
  const glyph = isSorting ? { backgroundColor: color } : { borderColor: color, borderWidth: 1.5 }
  return (
    <View style={styles.line} testID="note-way">
      <Animated.View style={[styles.glyph, glyph, breathing]} />
      <AppText type="footnote" color={color} style={styles.text}>
        {noteProgressWording(progress)}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: 6, flexShrink: 1 },
  glyph: { width: 7, height: 7, borderRadius: 3.5 },
  text: { flexShrink: 1 },
})
