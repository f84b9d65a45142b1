import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { ServingsStepper } from '@fendles/app/parts/recipes/ServingsStepper'
import { AppText } from '@fendles/design'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import type { Servings } from './recipePageModel'

type Props = {
  servings: Servings | null
  time: string | null
  /** "520", "480–560" */
  energy: string | null
  onServings(servings: number): void
}

export function RecipeFactRow({ servings, time, energy, onServings }: Props) {
  if (!servings && time === null && energy === null) return null
  return (
    <View testID="recipe-facts" style={[documentStyles.margins, styles.row]}>
      {servings && (
        <FactTile>
          <ServingsStepper
            servings={servings.count}
            isEstimated={servings.isEstimated}
            onChange={servings.canChange ? onServings : null}
          />
        </FactTile>
      )}
      {(time !== null || energy !== null) && (
        <View style={styles.facts}>
          {time !== null && <TextTile value={time} label="in all" />}
          {energy !== null && <TextTile value={energy} label="kcal each" />}
        </View>
      )}
    </View>
  )
}

function TextTile({ value, label }: { value: string; label: string }) {
  return (
    <FactTile>
      <View accessible style={styles.text}>
        <AppText type="headline">{value}</AppText>
        <AppText type="caption" color={useTheme().color.secondary}>
          {label}
        </AppText>
      </View>
    </FactTile>
  )
}

function FactTile({ children }: { children: ReactNode }) {
  return <View style={[styles.tile, cardSurface(useTheme())]}>{children}</View>
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2, marginTop: space.s4 },
  // If the three tiles don't fit in one row, time and energy wrap together.
  facts: { flexGrow: 1, flexDirection: 'row', gap: space.s2 },
  tile: {
    flexGrow: 1,
    minHeight: 64,
    alignItems: 'center',
    justifyContent: 'center',
    // Small enough for three tiles next to each other on most phones.
    paddingHorizontal: space.s2,
    paddingVertical: space.s2,
    borderRadius: radius.lg,
  },
  text: { alignItems: 'center' },
})
