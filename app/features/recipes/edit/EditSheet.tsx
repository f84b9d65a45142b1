import { useIsMounted } from '@fendles/app/base/frame/useIsMounted'
import { askToDiscardEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useEffect, useEffectEvent, useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { type EditedRecipe, editedRecipe } from './editedRecipe'
import type { EditForm } from './editForm'
import { applyFormChanges } from './formChanges'
import { type FormProps, RecipeForm } from './RecipeForm'

type Props = {
  opened: OpenedRecipe
  visible: boolean
  onClose(): void
  /** Opens the refused changes that must be reviewed before this edit can be saved. */
  onReview(): void
}

export function EditSheet({ opened, visible, onClose, onReview }: Props) {
  /** Null until the form has loaded. Closing the sheet before then keeps earlier unsaved text. */
  const [hasEdits, setHasEdits] = useState<boolean | null>(null)
  const [isSaving, setIsSaving] = useState(false)
  const { reader, thing } = opened
  const close = () => {
    void reader.saveFormChanges(thing.thingId, null)
    onClose()
  }
  // The sheet is also closed when its page disappears, for example because another device deleted the recipe. Then
  // don't ask whether to discard the text: keep it in case the recipe is restored.
  const isOnPage = useIsMounted()
  const leave = () => {
    if (isSaving || !isOnPage.current) return
    if (hasEdits === null) return onClose()
    if (!hasEdits) return close()
    askToDiscardEdits(() => {
      void reader.cancelDraft(thing.thingId)
      close()
    })
  }
  return (
    // A swipe doesn't close the sheet, because rows are dragged in it.
    <AppSheet visible={visible} onClose={leave} draggable={false} busy={isSaving}>
      <EditedDraft
        opened={opened}
        isOpen={visible}
        isSaving={isSaving}
        onEdits={setHasEdits}
        onSaving={setIsSaving}
        onLeave={leave}
        onSaved={close}
        onReview={onReview}
      />
    </AppSheet>
  )
}

type Loaded = { edited: EditedRecipe; hasDraft: boolean; restoredForm: EditForm }

/**
 * Fills the form with the current recipe and the person's unsaved changes. After that, changes from
 * other devices don't affect the open form.
 */
function EditedDraft(props: FormProps) {
  const { thing, recipe, reader } = props.opened
  const recipeId = thing.thingId
  const { units } = useRecipeUnits()
  const [loaded, setLoaded] = useState<Loaded | null>(null)

  const readStored = useEffectEvent(() =>
    Promise.all([
      reader.draft(recipeId).catch(() => null),
      reader.readFormChanges(recipeId).catch(() => null),
    ]),
  )
  type Stored = Awaited<ReturnType<typeof readStored>>
  const load = useEffectEvent(([draft, typed]: Stored) => {
    const locale = phoneLocale()
    const given = { name: thing.name, draft, locale, units: units ?? 'metric' }
    const edited = editedRecipe(recipe, given)
    setLoaded({
      edited,
      hasDraft: draft !== null,
      restoredForm: applyFormChanges(edited.form, typed),
    })
  })
  useEffect(() => {
    let isOpen = true
    void readStored().then((stored) => isOpen && load(stored))
    return () => {
      isOpen = false
    }
  }, [])

  return loaded && <RecipeForm {...loaded} {...props} />
}
