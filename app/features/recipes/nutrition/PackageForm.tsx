/*
 * Lets a person enter a food's values from its package, or edit values entered before. Everything
 * typed stays text in one state object, and `packageFood` reads that object again on every render.
 * Its result decides whether Save is enabled and is also what gets saved. Cancel and saving are
 * handed to the caller, which also learns whether there are edits.
 */
import { type ReportEdits, useReportEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { localeNumber } from '@fendles/core/recipes/amounts/localeNumber'
import { type ChosenFood, RECIPE_LIMITS } from '@fendles/core/recipes/records/recordContents'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText, SheetShell } from '@fendles/design'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { type PackageField, packageFood, type TypedPackage } from './packageFood'

type Package = Extract<ChosenFood, { type: 'package' }>

type Props = {
  name: string
  food: Package | null
  onEdits: ReportEdits
  onSave(food: ChosenFood): Promise<void>
  onCancel(): void
}

/**
 * The order here is the order on the form. Each first item is also the key in `TypedPackage` that
 * the field reads and writes.
 */
const FIELDS: [field: PackageField, label: string][] = [
  ['servingGrams', 'Amount that the values are for, g'],
  ['calories', 'Energy, kcal'],
  ['fat', 'Fat, g'],
  ['carbs', 'Carbohydrates, g'],
  ['protein', 'Protein, g'],
]

export function PackageForm({ name, food, onEdits, onSave, onCancel }: Props) {
  const locale = phoneLocale()
  const { danger } = useTheme().color
  // Computed once, when the form mounts, so a later change of `food` or `name` doesn't overwrite
  // what was typed. The object must also stay the same one, because the check for edits compares
  // against it.
  const [initial] = useState<TypedPackage>(() => {
    // Without grouping, 1500 becomes “1500” instead of “1,500”, which is easier to edit.
    const initialText = (field: PackageField) =>
      food ? localeNumber(food[field], locale, { useGrouping: false }) : ''
    return {
      label: food?.label ?? startWithCapital(name),
      servingGrams: food ? initialText('servingGrams') : '100',
      calories: initialText('calories'),
      fat: initialText('fat'),
      carbs: initialText('carbs'),
      protein: initialText('protein'),
    }
  })
  const [typed, setTyped] = useState(initial)
  // Compares objects, not their texts. Each change creates a new object, so typing a letter and
  // deleting it again still counts as an edit.
  useReportEdits(typed !== initial, onEdits)
  const read = packageFood(typed, locale)
  // Holds back the error until no field is blank, so that nobody is warned halfway through. With
  // 100 g and an energy of 1799, all fields are filled but `read` is null, since the limit is 950
  // kcal, and the message appears.
  const isFilled = Object.values(typed).every((text) => text.trim() !== '')
  return (
    <SheetShell
      variant="editor"
      title="From its package"
      buttons={[
        {
          label: 'Save',
          enabled: read !== null,
          onPress: async () => {
            if (read) await onSave(read)
          },
          testID: 'package-save',
        },
        { label: 'Cancel', variant: 'secondary', onPress: onCancel },
      ]}
      testID="package-form"
    >
      <SheetField
        label="Name"
        value={typed.label}
        onChangeText={(label) => setTyped({ ...typed, label })}
        maxLength={RECIPE_LIMITS.shortText}
        testID="package-label"
      />
      {FIELDS.map(([field, label]) => (
        <SheetField
          key={field}
          label={label}
          value={typed[field]}
          onChangeText={(text) => setTyped({ ...typed, [field]: text })}
          inputMode="decimal"
          maxLength={9}
          testID={`package-${field}`}
        />
      ))}
      {isFilled && !read && (
        <AppText type="footnote" color={danger} aria-live="polite" style={styles.line}>
          These values can’t all be right. Is the energy in kcal, not kJ?
        </AppText>
      )}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  line: { marginTop: space.s2, marginHorizontal: layout.gutter },
})
