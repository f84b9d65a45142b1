import { AppText } from '@fendles/design'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  title: string
  /** What the "See all" button opens, for screen readers: "notes". */
  all: string
  onSeeAll(): void
  testID: string
}

export function SectionHead({ title, all, onSeeAll, testID }: Props) {
  const { accent } = useTheme().color
  return (
    <View style={styles.head}>
      <AppText type="headline" role="heading" aria-level={2}>
        {title}
      </AppText>
      <PlainPressable
        target="glyph"
        aria-label={`See all ${all}`}
        onPress={onSeeAll}
        testID={testID}
        style={styles.all}
      >
        <AppText type="subhead" color={accent}>
          See all
        </AppText>
        <CaretRightIcon color={accent} size={icon.mark} />
      </PlainPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  head: {
    flexDirection: 'row',
    alignItems: 'baseline',
    justifyContent: 'space-between',
    // The cards below overlap this heading slightly, to leave room for their focus rings. Without this, they would
    // catch taps at the lower edge of "See all".
    zIndex: 1,
  },
  all: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
})
