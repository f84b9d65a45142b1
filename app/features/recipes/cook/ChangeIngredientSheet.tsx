import type { CookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import type { IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import type { IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'
import { SheetShell } from '@fendles/design'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'
import { changedIngredient } from './changedIngredient'
import type { CookOptions } from './cookSteps'

type Props = {
  row: IngredientRow | null
  cook: CookedRecipe
  options: CookOptions
  onSave(line: IngredientLine & { id: string }): Promise<boolean>
  onClose(): void
}

export function ChangeIngredientSheet({ row, ...props }: Props) {
  const shown = useLastValueWhileClosing(row !== null, row)
  return (
    <AppSheet visible={row !== null} onClose={props.onClose} hideHandle>
      {shown && <IngredientForm key={shown.key} row={shown} {...props} />}
    </AppSheet>
  )
}

function IngredientForm({ row, cook, options, onSave, onClose }: Props & { row: IngredientRow }) {
  const [typed, setTyped] = useState({ amount: row.amount, name: row.name })
  const line = changedIngredient(cook, row, { ...options, typed })
  const save = async () => {
    if (line && (await onSave(line))) onClose()
  }
  const { shortText: maxLength } = RECIPE_LIMITS
  return (
    <SheetShell
      variant="editor"
      title="Change for this cook"
      buttons={[
        { label: 'Only this time', enabled: line !== null, onPress: save, testID: 'cook-save' },
        { label: 'Cancel', variant: 'secondary', onPress: onClose },
      ]}
    >
      <SheetField
        label="Amount"
        value={typed.amount}
        onChangeText={(amount) => setTyped({ ...typed, amount })}
        maxLength={maxLength}
        testID="cook-amount"
      />
      <SheetField
        label="Ingredient"
        value={typed.name}
        onChangeText={(name) => setTyped({ ...typed, name })}
        maxLength={maxLength}
        testID="cook-name"
      />
    </SheetShell>
  )
}
