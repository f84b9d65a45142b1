/*
 * Asks for one weight in grams, starting from a known weight or from an empty field. The text is
 * read again on every render, and Save is enabled while it is a valid number. The Remove action
 * appears just when the caller passes `onForget`.
 */
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { typedNumber } from '@fendles/app/parts/recipes/typedNumber'
import { localeNumber } from '@fendles/core/recipes/amounts/localeNumber'
import { SheetShell } from '@fendles/design'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useState } from 'react'

type Props = {
  title: string
  grams: number | null
  onSave(grams: number): Promise<unknown>
  onForget?(): Promise<unknown>
  onCancel(): void
}

export function WeightForm({ title, grams, onSave, onForget, onCancel }: Props) {
  const locale = phoneLocale()
  const [typed, setTyped] = useState(() =>
    grams === null
      ? ''
      : localeNumber(grams, locale, { maximumFractionDigits: 1, useGrouping: false }),
  )
  // `MAX_GRAMS` is declared further down, which works because this line first runs on render,
  // after the whole module has loaded.
  const read = typedNumber(typed, locale, { maximum: MAX_GRAMS })
  return (
    <SheetShell
      variant="editor"
      title={title}
      headerAction={onForget && { label: 'Remove', onPress: () => void onForget() }}
      buttons={[
        {
          label: 'Save',
          enabled: read.status === 'valid',
          // Waits for `onSave`, so the button's promise settles after saving has finished, and
          // discards the result.
          onPress: async () => read.status === 'valid' && void (await onSave(read.value)),
          testID: 'weight-save',
        },
        { label: 'Cancel', variant: 'secondary', onPress: onCancel },
      ]}
      testID="weight-form"
    >
      <SheetField
        label="Weight in grams"
        value={typed}
        onChangeText={setTyped}
        inputMode="decimal"
        maxLength={9}
        autoFocus
        testID="weight-grams"
      />
    </SheetShell>
  )
}

/** One tonne, in grams. */
const MAX_GRAMS = 1e6
