import { RecipeArt } from '@fendles/app/parts/recipes/artwork/RecipeArt'
import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { recipePaint } from '@fendles/app/parts/recipes/recipePaint'
import { RECIPE_TYPE } from '@fendles/app/parts/recipes/recipeType'
import type { IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { cardSurface } from '@fendles/design/surfaces'
import { kindTint } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { IngredientEntry } from './recipePageModel'

export function IngredientsPanel({ entries }: { entries: readonly IngredientEntry[] }) {
  const theme = useTheme()
  const hasDrawings = entries.some((entry) => entry.kind === 'row' && entry.row.art)
  return (
    <View style={[styles.panel, cardSurface(theme)]}>
      {entries.map((entry, index) => {
        if (entry.kind === 'group') return <GroupHeading key={entry.key} label={entry.label} />
        if (entry.kind === 'rest') {
          const isUnderOthers = entries[index - 1]?.kind === 'row'
          return (
            <RestLine
              key={entry.key}
              rows={entry.rows}
              isIndented={hasDrawings}
              isUnderOthers={isUnderOthers}
            />
          )
        }
        return <Ingredient key={entry.key} row={entry.row} hasDrawings={hasDrawings} />
      })}
    </View>
  )
}

/** An en space, because the amount should stand out from the name. */
const GAP = '\u2002'

type RowProps = { row: IngredientRow; hasDrawings: boolean }

function Ingredient({ row, hasDrawings }: RowProps) {
  const theme = useTheme()
  const { secondary } = theme.color
  const { key, art, amount, name, preparation } = row
  return (
    <View
      accessible
      aria-label={`${amount} ${name}${preparation ?? ''}`}
      testID={`ingredient-${key}`}
      style={styles.row}
    >
      {hasDrawings && (
        <View style={styles.art}>
          {art ? (
            <RecipeArt kind="ingredient" art={art} size={RECIPE_LAYOUT.ingredientArt} />
          ) : (
            <View style={[styles.dot, { backgroundColor: kindTint(theme, 'recipe') }]} />
          )}
        </View>
      )}
      <AppText type={RECIPE_TYPE.ingredient} style={styles.text}>
        <AppText type={RECIPE_TYPE.amount} color={recipePaint(theme).amount}>
          {amount}
        </AppText>
        {`${GAP}${name}`}
        {preparation && <AppText color={secondary}>{preparation}</AppText>}
      </AppText>
    </View>
  )
}

type RestProps = { rows: readonly IngredientRow[]; isIndented: boolean; isUnderOthers: boolean }

/** Ingredients without an amount, joined into one text: "Salt · Pepper, freshly ground". */
function RestLine({ rows, isIndented, isUnderOthers }: RestProps) {
  const { secondary, tertiary, hairlineOnCard } = useTheme().color
  const line = { borderTopWidth: 1, borderColor: hairlineOnCard }
  return (
    <View style={[styles.rest, isIndented && styles.indented, isUnderOthers && line]}>
      <AppText type={RECIPE_TYPE.ingredient}>
        {rows.map(({ key, name, preparation }, index) => (
          <AppText key={key} testID={`ingredient-${key}`}>
            {index > 0 && <AppText color={tertiary}>{SEPARATOR}</AppText>}
            {name}
            {preparation && <AppText color={secondary}>{preparation}</AppText>}
          </AppText>
        ))}
      </AppText>
    </View>
  )
}

/** An empty label draws only a gap, because the ingredients below it don't belong to a section. */
function GroupHeading({ label }: { label: string }) {
  const { secondary } = useTheme().color
  if (label === '') return <View style={styles.group} />
  return (
    <AppText
      type={RECIPE_TYPE.group}
      color={secondary}
      role="heading"
      aria-level={3}
      style={styles.group}
    >
      {label}
    </AppText>
  )
}

const styles = StyleSheet.create({
  panel: { paddingHorizontal: space.s4, paddingVertical: space.s2, borderRadius: radius.xl },
  row: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  art: { width: RECIPE_LAYOUT.ingredientArt, alignItems: 'center' },
  dot: { width: space.s2, height: space.s2, borderRadius: radius.pill },
  text: { flex: 1, paddingVertical: space.s2 },
  rest: { marginTop: space.s1, paddingVertical: space.s3 },
  // Aligned with the texts of the other ingredients.
  indented: { marginLeft: RECIPE_LAYOUT.ingredientArt + space.s3 },
  group: { marginTop: space.s4, marginBottom: space.s1 },
})
