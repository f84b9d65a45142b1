import { askDecision } from '@fendles/app/base/frame/askDecision'
import { decision } from '@fendles/core/wording/decision'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useEffect, useRef, useState } from 'react'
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
  const isOnPage = useRef(false)
  useEffect(() => {
    isOnPage.current = true
    return () => {
      isOnPage.current = false
    }
  }, [])
  const leave = () => {
    if (isSaving || !isOnPage.current) return
    if (hasEdits === null) return onClose()
    if (!hasEdits) return close()
    askDecision(ASK_DISCARD, () => {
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

const ASK_DISCARD = decision({
  question: 'Discard your changes',
  body: 'Your changes to this recipe aren’t saved yet.',
  confirm: 'Discard',
  cancel: 'Keep editing',
  destructive: true,
})
