import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import type { IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText } from '@fendles/design'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { TickMark } from '@fendles/design/controls/TickMark'
import { EditIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  row: IngredientRow
  /** Null if the current step doesn't use the ingredient. */
  tick: { isTicked: boolean; toggle(): void } | null
  onEdit(): void
}

export function CookIngredient({ row, tick, onEdit }: Props) {
  const theme = useTheme()
  const { amount, name, preparation } = row
  const isTicked = tick?.isTicked ?? false
  const words = (
    <AppText
      type="distantNote"
      color={isTicked ? theme.color.tertiary : undefined}
      style={styles.text}
    >
      {amount !== '' && (
        <AppText
          color={isTicked ? theme.color.tertiary : recipePaint(theme).amount}
          style={styles.amount}
        >{`${amount} `}</AppText>
      )}
      {amount === '' ? startWithCapital(name) : name}
      {preparation}
    </AppText>
  )
  return (
    <View testID={`cook-ingredient-${row.key}`} style={styles.row}>
      {tick ? <TickableWords {...tick}>{words}</TickableWords> : words}
      <GlyphButton glyph={EditIcon} label={`Change ${name} for this cook`} onPress={onEdit} />
    </View>
  )
}

/** The whole row can be pressed, because a checkbox alone is too small for wet fingers. */
function TickableWords({
  isTicked,
  toggle,
  children,
}: NonNullable<Props['tick']> & { children: ReactNode }) {
  const { accent, tertiary } = useTheme().color
  return (
    <PlainPressable
      target="still"
      role="checkbox"
      aria-checked={isTicked}
      onPress={toggle}
      style={styles.ticked}
    >
      <View
        style={[
          styles.box,
          isTicked ? { backgroundColor: accent, borderWidth: 0 } : { borderColor: tertiary },
        ]}
      >
        <TickMark checked={isTicked} />
      </View>
      {children}
    </PlainPressable>
  )
}

const BOX = 28

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowMin,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
  },
  ticked: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  box: {
    width: BOX,
    height: BOX,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1.5,
    borderRadius: radius.pill,
  },
  text: { flex: 1, paddingVertical: space.s2 },
  amount: { fontFamily: families.sansSemiBold },
})
