import { NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import { RecipeRuleError } from '@fendles/core/recipes/records/recipeRuleError'
import { AppText, SheetShell } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { SheetField } from '@fendles/design/sheets/SheetField'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { clearMessage, showMessage } from '../../../base/frame/appMessage'
import { succeedsOrTells } from '../../../base/frame/succeedsOrTells'
import { useClient } from '../../../base/library/useClient'
import { phoneLocale } from '../../../base/platform/phoneLocale'
import { RECIPE_WORDING } from '../../../parts/recipes/recipeWording'
import { ServingsStepper } from '../../../parts/recipes/ServingsStepper'
import type { OpenedRecipe } from '../openedRecipe'
import type { EditedRecipe } from './editedRecipe'
import { contentSnapshot, type EditForm, restoreOriginal, SECTIONS } from './editForm'
import { FormSection } from './FormSection'
import { validateForm } from './formProblems'
import { saveEdit } from './saveEdit'

export type FormProps = {
  opened: OpenedRecipe
  /** Tells whether there is anything to lose. */
  onEdits(hasEdits: boolean): void
  onSaving(isSaving: boolean): void
  onLeave(): void
  onSaved(): void
}

type Props = FormProps & {
  edited: EditedRecipe
  /** The form began with changes that could not be saved before. */
  hasDraft: boolean
}

export function RecipeForm({ edited, hasDraft, opened, ...on }: Props) {
  const client = useClient()
  const { danger, secondary } = useTheme().color
  const [form, setForm] = useState(edited.form)
  const [isChecked, setIsChecked] = useState(false)
  const [isSaving, setIsSaving] = useState(false)
  const locale = phoneLocale()
  const problems = isChecked ? validateForm(form, locale) : []
  const original =
    edited.kind === 'version' ? restoreOriginal(form, edited.version.original, locale) : form
  const titleProblem = problems.find(({ section }) => section === 'title')

  const change = (next: EditForm) => {
    setForm(next)
    on.onEdits(hasDraft || isChanged(edited.form, next))
  }
  async function save(): Promise<void> {
    setIsChecked(true)
    const [problem] = validateForm(form, locale)
    if (problem) return showMessage({ kind: 'failure', text: problem.message })
    clearMessage()
    setIsSaving(true)
    on.onSaving(true)
    const { thing, reader } = opened
    const edit = { recipeId: thing.thingId, edited, form, locale }
    const isSaved = await succeedsOrTells(saveEdit(client, reader, edit), whyNotSaved)
    setIsSaving(false)
    on.onSaving(false)
    if (isSaved) on.onSaved()
  }

  return (
    <SheetShell
      look="editor"
      title="Edit recipe"
      testID="recipe-edit"
      onClose={on.onLeave}
      buttons={[
        {
          label: 'Save',
          enabled: !isSaving && (hasDraft || isChanged(edited.form, form)),
          onPress: save,
          testID: 'recipe-edit-save',
        },
      ]}
    >
      <SheetField
        label="Name"
        value={form.title}
        onChangeText={(title) => change({ ...form, title })}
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
          <View style={styles.servings}>
            <ServingsStepper
              servings={form.servings}
              onChange={(servings) => change({ ...form, servings })}
            />
          </View>
          {SECTIONS.filter((section) => edited.kind === 'version' || section !== 'equipment').map(
            (section) => (
              <FormSection
                key={section}
                form={form}
                section={section}
                hides={edited.kind === 'version' ? [] : ['minutes']}
                problems={problems}
                onChange={change}
              />
            ),
          )}
        </>
      )}
      {isChanged(original, form) && (
        <View style={styles.restore}>
          <TextButton
            label="Put back what was read"
            onPress={() => change(original)}
            testID="recipe-edit-restore"
          />
        </View>
      )}
    </SheetShell>
  )
}

const ONLY_NAME =
  'The rest of this recipe was saved by an older version of Fendles in a form that can’t be changed here.'

function isChanged(began: EditForm, form: EditForm): boolean {
  return began.title !== form.title || contentSnapshot(began) !== contentSnapshot(form)
}

function whyNotSaved(error: unknown): string {
  return error instanceof RecipeRuleError ? error.message : RECIPE_WORDING.saveFailed
}

const styles = StyleSheet.create({
  line: { paddingHorizontal: layout.gutter, paddingTop: space.s2 },
  servings: { paddingHorizontal: layout.gutter, paddingTop: space.s4 },
  restore: { paddingTop: space.s8 },
})
