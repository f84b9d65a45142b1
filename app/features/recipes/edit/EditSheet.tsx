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
  /** To changes that must be reviewed before others are saved. */
  onReview(): void
}

/** In which the person corrects a recipe, or types one in. */
export function EditSheet({ opened, visible, onClose, onReview }: Props) {
  /** Null until the form is there. What was typed before the app ended comes with it. */
  const [hasEdits, setHasEdits] = useState<boolean | null>(null)
  const [isSaving, setIsSaving] = useState(false)
  const { reader, thing } = opened
  const close = () => {
    void reader.keepTypedEdit(thing.thingId, null)
    onClose()
  }
  // The sheet also goes with its page, as when another device deletes the recipe. Nobody is to be
  // asked then, and what was typed stays for when it is put back.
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
    // Its rows are dragged, and a swipe would take all that was typed along.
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
  body: 'What you changed in this recipe isn’t saved yet.',
  confirm: 'Discard',
  cancel: 'Keep editing',
  destructive: true,
})
