import { decision } from '@fendles/core/wording/decision'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useState } from 'react'
import { askDecision } from '../../../base/frame/askDecision'
import type { OpenedRecipe } from '../openedRecipe'
import { EditedDraft } from './EditedDraft'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

/** In which the person corrects a recipe, or types one in. */
export function EditSheet({ opened, visible, onClose }: Props) {
  const [hasEdits, setHasEdits] = useState(false)
  const [isSaving, setIsSaving] = useState(false)
  const leave = () => {
    if (isSaving) return
    if (!hasEdits) return onClose()
    askDecision(ASK_DISCARD, () => {
      void opened.reader.cancelDraft(opened.thing.thingId)
      onClose()
    })
  }
  return (
    // Its rows are dragged, and a swipe would take all that was typed along.
    <AppSheet visible={visible} onClose={leave} draggable={false} busy={isSaving}>
      <EditedDraft
        opened={opened}
        isSaving={isSaving}
        onEdits={setHasEdits}
        onSaving={setIsSaving}
        onLeave={leave}
        onSaved={onClose}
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
