import { useIsMounted } from '@fendles/app/base/frame/useIsMounted'
import { askToDiscardEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import type { OpenedRecipe } from '../openedRecipe'
import { EditedDraft } from './EditedDraft'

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
