import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  row: { id: string; title: string; summary: string }
  isShown: boolean
  isBusy: boolean
  onChoose(): void
  /** Says how many of the person's changes didn't fit this version. */
  unfitting: string | null
  onSeeChanges(): void
}

export function VersionLine({ row, isShown, isBusy, unfitting, ...on }: Props) {
  const { accent, secondary, tertiary, hairlineOnCard } = useTheme().color
  const { id, title, summary } = row
  return (
    <View testID={`versions-row-${id}`}>
      <View style={styles.row}>
        <View accessible={isShown} aria-selected={isShown} style={styles.text}>
          <AppText type={RECIPE_TYPE.ingredient}>{title}</AppText>
          <AppText type="footnote" color={secondary}>
            {summary}
          </AppText>
        </View>
        {isShown ? (
          <View testID={`versions-current-${id}`}>
            <CheckIcon color={accent} size={icon.row} />
          </View>
        ) : (
          <PlainPressable
            target="glyph"
            aria-label={`${RECIPE_WORDING.chooseVersion}, ${title}`}
            disabled={isBusy}
            onPress={on.onChoose}
            testID={`versions-use-${id}`}
          >
            <AppText type={RECIPE_TYPE.change} color={isBusy ? tertiary : accent}>
              {RECIPE_WORDING.chooseVersion}
            </AppText>
          </PlainPressable>
        )}
      </View>
      {unfitting && (
        <PlainPressable
          target="row"
          disabled={isBusy}
          onPress={on.onSeeChanges}
          style={styles.unfitting}
          testID="versions-changes-row"
        >
          <AppText type={RECIPE_TYPE.change} color={accent}>
            {unfitting}
          </AppText>
        </PlainPressable>
      )}
      <RowSeparator color={hairlineOnCard} left={layout.gutter} right={layout.gutter} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s3,
  },
  text: { flex: 1, gap: space.s1 / 2 },
  unfitting: { minHeight: 44, justifyContent: 'center', paddingHorizontal: layout.gutter },
})
