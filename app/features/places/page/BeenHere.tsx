import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { AppText } from '@fendles/design'
import { TickMark } from '@fendles/design/controls/TickMark'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  isVisited: boolean
  /** For example " · 3 Mar". */
  visitedOn: string | null
  onToggle(): void
}

export function BeenHere({ isVisited, visitedOn, onToggle }: Props) {
  const { accent, tertiary, secondary } = useTheme().color
  const box = isVisited
    ? { backgroundColor: accent, borderColor: accent }
    : { borderColor: tertiary }
  return (
    <PlainPressable
      target="row"
      role="checkbox"
      aria-checked={isVisited}
      aria-label={isVisited ? 'Been here — tap to unmark' : 'Mark that you have been here'}
      onPress={onToggle}
      testID="been-here"
      style={[documentStyles.margins, styles.row]}
    >
      <View style={[styles.box, box]}>
        <TickMark checked={isVisited} />
      </View>
      <AppText type="subhead">
        Been here
        {visitedOn && (
          <AppText type="callout" color={secondary}>
            {visitedOn}
          </AppText>
        )}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    marginTop: space.s2,
  },
  box: {
    width: size.check,
    height: size.check,
    borderRadius: size.check / 2,
    borderWidth: 1.5,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
