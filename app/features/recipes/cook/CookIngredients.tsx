import { askDecision } from '@fendles/app/base/frame/askDecision'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { CookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import { buildIngredients } from '@fendles/core/recipes/shown/ingredientRows'
import { decision } from '@fendles/core/wording/decision'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChangeIngredientSheet } from './ChangeIngredientSheet'
import { CookIngredient } from './CookIngredient'
import type { CookOptions, CookStep } from './cookSteps'
import type { CookActions } from './useCookActions'

type Props = {
  cook: CookedRecipe
  /** Null after the last step. */
  step: CookStep | null
  options: CookOptions
  actions: CookActions
  onClose(): void
}

export function CookIngredients({ visible, ...props }: Props & { visible: boolean }) {
  return (
    <AppSheet visible={visible} hideHandle onClose={props.onClose}>
      <Ingredients {...props} />
    </AppSheet>
  )
}

function Ingredients({ cook, step, options, actions, onClose }: Props) {
  const [editedKey, setEditedKey] = useState<string | null>(null)
  const { batchScale: scale } = cook.session
  const rows = buildIngredients(cook, { ...options, scale }).filter((row) => row.kind !== 'group')
  const usedInStep = (key: string) => step?.amounts.find(({ ingredientId }) => ingredientId === key)
  const ofStep = rows.filter(({ key }) => usedInStep(key))
  const parts = [
    { title: 'In this step', rows: ofStep },
    {
      title: ofStep.length > 0 ? 'The rest' : 'All of them',
      rows: rows.filter(({ key }) => !usedInStep(key)),
    },
  ]
  const tickOf = (key: string) => {
    const use = usedInStep(key)
    if (!step || !use) return null
    const { useId, isTicked } = use
    const toggle = () => void actions.tick({ stepId: step.id, useId, checked: !isTicked })
    return { isTicked, toggle }
  }
  const startOver = () =>
    askDecision(ASK_START_OVER, () => {
      void actions.startOver()
      onClose()
    })
  return (
    <SheetShell
      title={RECIPE_WORDING.ingredients}
      onClose={onClose}
      buttons={[{ label: 'Start over', variant: 'secondary', onPress: startOver }]}
      testID="cook-ingredients-sheet"
    >
      {parts.map(
        (part) =>
          part.rows.length > 0 && (
            <View key={part.title} style={styles.part}>
              <SectionLabel label={part.title} />
              {part.rows.map((row) => (
                <CookIngredient
                  key={row.key}
                  row={row}
                  tick={tickOf(row.key)}
                  onEdit={() => setEditedKey(row.key)}
                />
              ))}
            </View>
          ),
      )}
      <ChangeIngredientSheet
        row={rows.find(({ key }) => key === editedKey) ?? null}
        cook={cook}
        options={options}
        onSave={(line) => actions.changeIngredient(cook.id, line)}
        onClose={() => setEditedKey(null)}
      />
    </SheetShell>
  )
}

const ASK_START_OVER = decision({
  question: 'Start over',
  body: 'Go back to the first step, with the recipe as it is now. Your ticks and changes will be lost.',
  confirm: 'Start over',
})

const styles = StyleSheet.create({
  part: { paddingTop: space.s3 },
})
