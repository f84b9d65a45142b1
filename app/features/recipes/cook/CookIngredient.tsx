import type { IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import { AppText } from '@fendles/design'
import { Checkbox } from '@fendles/design/controls/Checkbox'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { EditIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ActionPill } from '../../../parts/documents/ActionPill'
import { recipePaint } from '../../../parts/recipes/recipePaint'
import { RECIPE_TYPE } from '../../../parts/recipes/recipeType'
import type { IngredientRow } from '../../../parts/recipes/shown/ingredientRows'
import { EditField } from '../edit/EditField'
import { changedIngredient } from './changedIngredient'
import type { OpenCook } from './cookSteps'

type Props = {
  row: IngredientRow
  cook: OpenCook
  /** Null for one that this step doesn't take. */
  tick: { isTicked: boolean; toggle(): void } | null
  locale: string
  isEdited: boolean
  onEdit(isEdited: boolean): void
  onSave(line: IngredientLine & { id: string }): Promise<boolean>
}

export function CookIngredient({ row, tick, isEdited, onEdit, ...form }: Props) {
  const theme = useTheme()
  const { amount, name, preparation } = row
  if (isEdited) return <IngredientForm row={row} {...form} onLeave={() => onEdit(false)} />
  return (
    <View testID={`cook-ingredient-${row.key}`} style={styles.row}>
      {tick && <Checkbox checked={tick.isTicked} onToggle={tick.toggle} label={name} />}
      <AppText
        type={RECIPE_TYPE.ingredient}
        color={tick?.isTicked ? theme.color.tertiary : undefined}
        style={styles.words}
      >
        {amount !== '' && (
          <AppText
            type={RECIPE_TYPE.amount}
            color={tick?.isTicked ? theme.color.tertiary : recipePaint(theme).amount}
          >{`${amount} `}</AppText>
        )}
        {name}
        {preparation}
      </AppText>
      <GlyphButton
        glyph={EditIcon}
        label={`Change ${name} for this cook`}
        onPress={() => onEdit(true)}
      />
    </View>
  )
}

type FormProps = Pick<Props, 'row' | 'cook' | 'locale' | 'onSave'> & { onLeave(): void }

function IngredientForm({ row, cook, locale, onSave, onLeave }: FormProps) {
  const [typed, setTyped] = useState({ amount: row.amount, name: row.name })
  const line = changedIngredient(cook, row, { typed, locale })
  const save = async () => {
    if (line && (await onSave(line))) onLeave()
  }
  const { shortText: maxLength } = RECIPE_LIMITS
  return (
    <View style={styles.form}>
      <View style={styles.fields}>
        <EditField
          label="Amount"
          value={typed.amount}
          onChangeText={(amount) => setTyped({ ...typed, amount })}
          width={110}
          isAmount
          isInvalid={line === null}
          maxLength={maxLength}
          testID="cook-amount"
        />
        <EditField
          label="Ingredient"
          value={typed.name}
          onChangeText={(name) => setTyped({ ...typed, name })}
          isInvalid={typed.name.trim() === ''}
          maxLength={maxLength}
          testID="cook-name"
        />
      </View>
      <View style={styles.ways}>
        <ActionPill accent label="Only this time" onPress={() => void save()} testID="cook-save" />
        <ActionPill label="Cancel" onPress={onLeave} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: layout.rowMin, flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  words: { flex: 1, paddingVertical: space.s2 },
  form: { gap: space.s2, paddingVertical: space.s3 },
  fields: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
  ways: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s2 },
})
