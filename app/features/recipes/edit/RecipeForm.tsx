import { clearMessage, showMessage } from '@fendles/app/base/frame/appMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { type ReportEdits, useReportEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { useClient } from '@fendles/app/base/library/useClient'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { ServingsStepper } from '@fendles/app/parts/recipes/ServingsStepper'
import { NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { RecipeReviewNeededError } from '@fendles/core/recipes/records/recipeRuleError'
import { AppText, SheetShell } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import type { OpenedRecipe } from '../openedRecipe'
import { whyNotSaved } from '../whyNotSaved'
import type { EditedRecipe } from './editedRecipe'
import { type EditForm, isChanged, restoreOriginal, SECTIONS } from './editForm'
import { FormSection } from './FormSection'
import { type FormProblem, validateForm } from './formProblems'
import { saveEdit } from './saveEdit'
import { useStoreFormChanges } from './useStoreFormChanges'

export type FormProps = {
  opened: OpenedRecipe
  /** False as soon as the sheet starts to close. */
  isOpen: boolean
  isSaving: boolean
  onEdits: ReportEdits
  onSaving(isSaving: boolean): void
  onLeave(): void
  onSaved(): void
  /** Opens the review of refused changes. The text in this form is kept, and is there when the form opens again. */
  onReview(): void
}

type Props = FormProps & {
  edited: EditedRecipe
  /** Whether the form started with changes that couldn't be saved before. */
  hasDraft: boolean
  /** `edited.form`, with text that was typed earlier but neither saved nor discarded. */
  restoredForm: EditForm
}

export function RecipeForm({ edited, hasDraft, restoredForm, opened, isOpen, ...props }: Props) {
  const { isSaving, ...on } = props
  const client = useClient()
  const { danger, secondary } = useTheme().color
  // Keep this state inside the sheet. A sheet renders slightly later than the component that opens it, so fields
  // controlled from there would lose letters.
  const [form, setForm] = useState(restoredForm)
  useStoreFormChanges({ opened, isOpen, initialForm: edited.form, form })
  const hasEdits = hasDraft || isChanged(edited.form, form)
  useReportEdits(hasEdits, on.onEdits)
  const [isChecked, setIsChecked] = useState(false)
  const [problemToFocus, setProblemToFocus] = useState<FormProblem | null>(null)
  const locale = phoneLocale()
  const problems = isChecked ? validateForm(form, locale) : []
  const originalForm =
    edited.kind === 'version' ? restoreOriginal(edited.form, edited.version.original, locale) : null
  const original = originalForm ? { ...originalForm, title: form.title } : form
  const titleProblem = problems.find(({ section }) => section === 'title')

  async function save(): Promise<void> {
    setIsChecked(true)
    const [problem] = validateForm(form, locale)
    // Focus the field, which may be far from the save button.
    setProblemToFocus(problem ?? null)
    if (problem) return showMessage({ kind: 'failure', text: problem.message })
    clearMessage()
    // Letters typed from now on wouldn't be saved.
    Keyboard.dismiss()
    on.onSaving(true)
    const edit = { recipe: opened.thing, edited, form, locale }
    const saving = saveEdit(client, opened.reader, edit)
    const isSaved = await succeedsOrShowsError(saving, whyNotSaved)
    on.onSaving(false)
    if (isSaved) return on.onSaved()
    const error: unknown = await saving.catch((reason: unknown) => reason)
    if (error instanceof RecipeReviewNeededError) on.onReview()
  }

  return (
    <SheetShell
      variant="editor"
      title="Edit recipe"
      testID="recipe-edit"
      onClose={on.onLeave}
      buttons={[
        {
          label: 'Save',
          enabled: hasEdits && !isSaving,
          onPress: save,
          testID: 'recipe-edit-save',
        },
      ]}
    >
      <SheetField
        label="Name"
        value={form.title}
        onChangeText={(title) => setForm((current) => ({ ...current, title }))}
        maxLength={NAME_MAX_LENGTH}
        testID="recipe-edit-title"
      />
      {titleProblem && (
        <AppText type="footnote" color={danger} role="alert" style={styles.line}>
          {titleProblem.message}
        </AppText>
      )}
      {edited.kind === 'name' ? (
        <AppText type="footnote" color={secondary} style={styles.line}>
          {ONLY_NAME}
        </AppText>
      ) : (
        <>
          <SectionLabel label="Makes" />
          <View style={styles.servings}>
            <ServingsStepper
              servings={form.servings}
              onChange={(servings) => setForm((current) => ({ ...current, servings }))}
            />
          </View>
          {SECTIONS.filter((section) => edited.kind === 'version' || section !== 'equipment').map(
            (section) => (
              <FormSection
                key={section}
                form={form}
                section={section}
                hides={edited.kind === 'version' ? NO_FIELDS : HIDDEN_WITHOUT_VERSION}
                problems={problems}
                problemToFocus={problemToFocus}
                onChange={setForm}
              />
            ),
          )}
        </>
      )}
      {isChanged(original, form) && (
        <View style={styles.restore}>
          <TextButton
            label="Restore the original"
            onPress={() => setForm(original)}
            testID="recipe-edit-restore"
          />
        </View>
      )}
    </SheetShell>
  )
}

const NO_FIELDS: readonly string[] = []
/** Recipes without versions don't store how long a step takes. */
const HIDDEN_WITHOUT_VERSION = ['minutes']

const ONLY_NAME =
  'The rest of this recipe was saved by an older version of Fendles in a form that can’t be changed here.'

const styles = StyleSheet.create({
  line: { paddingHorizontal: layout.gutter, paddingTop: space.s2 },
  servings: { paddingHorizontal: layout.gutter },
  restore: { paddingTop: space.s8 },
})
