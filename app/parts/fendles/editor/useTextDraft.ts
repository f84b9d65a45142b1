import { useUnfinishedEdit } from '@fendles/app/base/library/useUnfinishedEdit'
import type { UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import { useSheetOpen } from '@fendles/design/sheets/sheetContexts'
import { useEffect, useEffectEvent, useState } from 'react'

type Options = {
  save(text: string): Promise<boolean>
  /** Describes the unsaved text, which is stored on the phone in case the app closes. */
  editOf(text: string): UnfinishedEdit
}

/**
 * The draft of a text field. It is saved when the person leaves the field or closes the sheet. Until they type, it
 * shows the stored text.
 */
export function useTextDraft(stored: string, { save, editOf }: Options) {
  const [draft, setDraft] = useState({ text: stored, basedOn: stored, isTyped: false })
  if (draft.basedOn !== stored) {
    setDraft({ ...draft, basedOn: stored, text: draft.isTyped ? draft.text : stored })
  }

  const isChanged = draft.isTyped && draft.text.trim() !== stored.trim()
  async function leave(): Promise<void> {
    if (!draft.isTyped) return
    setDraft({ ...draft, isTyped: false })
    if (!isChanged || (await save(draft.text))) return
    // If saving was refused, the text stays in the field so that the person can correct it.
    setDraft((current) => ({ ...current, isTyped: true }))
  }
  useUnfinishedEdit(isChanged ? editOf(draft.text) : null, leave)
  const isOpen = useSheetOpen()
  const leaveWithSheet = useEffectEvent(() => void leave())
  useEffect(() => {
    if (!isOpen) leaveWithSheet()
  }, [isOpen])

  const type = (text: string) => setDraft({ ...draft, text, isTyped: true })
  return { text: draft.text, type, leave }
}
