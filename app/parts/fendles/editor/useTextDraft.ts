import { useSheetOpen } from '@fendles/design/sheets/sheetContexts'
import { useEffect, useEffectEvent, useState } from 'react'

/**
 * A text that is typed over a stored one. It is saved when the person leaves the field or closes the
 * sheet, and until they type, it follows what is stored.
 */
export function useTextDraft(stored: string, save: (text: string) => Promise<boolean>) {
  const [draft, setDraft] = useState({ text: stored, over: stored, isTyped: false })
  if (draft.over !== stored) {
    setDraft({ ...draft, over: stored, text: draft.isTyped ? draft.text : stored })
  }

  async function leave(): Promise<void> {
    if (!draft.isTyped) return
    setDraft({ ...draft, isTyped: false })
    if (draft.text.trim() === stored.trim() || (await save(draft.text))) return
    // What was refused stays in the field, to be mended.
    setDraft((now) => ({ ...now, isTyped: true }))
  }
  const isOpen = useSheetOpen()
  const leaveWithSheet = useEffectEvent(() => void leave())
  useEffect(() => {
    if (!isOpen) leaveWithSheet()
  }, [isOpen])

  const type = (text: string) => setDraft({ ...draft, text, isTyped: true })
  return { text: draft.text, type, leave }
}
