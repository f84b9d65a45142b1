import type { PreviewLine } from '@fendles/core/note-text/previewLines'
import { AppText } from '@fendles/design'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import { StyleSheet, View } from 'react-native'

type Props = {
  line: PreviewLine
  /** The text style of the line. The marker gets the same height. */
  type: TextStyleName
}

/** The checkbox, bullet or number in front of a line, in previews that can't be edited. */
export function LineLead({ line, type }: Props) {
  const { secondary } = useTheme().color
  if (line.kind !== 'task' && line.kind !== 'item') return null
  return (
    <View style={[styles.lead, { marginStart: line.depth * WIDTH }]}>
      {line.kind === 'task' && (
        <View style={[styles.box, { borderColor: secondary }]}>
          {line.isDone && <CheckIcon color={secondary} size={9} />}
        </View>
      )}
      {line.kind === 'item' &&
        (line.number === null ? (
          <View style={[styles.dot, { backgroundColor: secondary }]} />
        ) : (
          <AppText type={type} color={secondary} tabular>{`${line.number}.`}</AppText>
        ))}
      <AppText aria-hidden type={type}>
        {'\u200b'}
      </AppText>
    </View>
  )
}

const WIDTH = 22

const styles = StyleSheet.create({
  lead: { minWidth: WIDTH, flexDirection: 'row', alignItems: 'center', alignSelf: 'flex-start' },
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
