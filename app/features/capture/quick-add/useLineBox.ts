import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { forgetClosedBox, getQuickAddBox } from '@fendles/app/parts/capture/quickAddBox'
import { useDictation } from '@fendles/app/parts/voice/useDictation'
import type { UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import { newId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { closeKeyboard } from '@fendles/design/keyboard/closeKeyboard'
import { useCloseBeforePage } from '@fendles/design/layers/closeBeforePage'
import { useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import type { TextInputInstance } from 'react-native'
import { showDraftSaved } from '../saving/showDraftSaved'
import type { DraftStore } from './draftStorePerLibrary'
import { useBoxPresence } from './useBoxPresence'
import { isNamed, type LineDraft, withText } from './withText'

type Line<Draft extends LineDraft> = {
  boxKey: number
  store: DraftStore<Draft>
  /** The values that a new draft starts with. */
  beginning?: Partial<Draft>
  /** The object in error messages, such as "that task". */
  object: string
  whyRefused?(error: unknown): string | null
}

export type Saving<Draft, Added extends UnfinishedEdit> = {
  /** The task or event that the line describes. */
  addedBy(draft: Draft, lineId: string): Added
  save(added: Added): Promise<void>
}

/** Phones apply the last autocorrection when the keyboard closes, and report it slightly later. */
const AUTOCORRECT_DELAY_MS = 50

export type LineBox<Draft extends LineDraft> = ReturnType<typeof useLineBox<Draft>>

/** The state of a box for adding something with a single line of text. */
export function useLineBox<Draft extends LineDraft>(line: Line<Draft>) {
  const { boxKey, store, beginning, object, whyRefused } = line
  const unfinished = useSyncExternalStore(store.subscribe, store.get)
  const [beingSaved, setBeingSaved] = useState<Draft | null>(null)
  const draft = beingSaved ?? unfinished
  const [notSaved, setNotSaved] = useState<string | null>(null)
  const field = useRef<TextInputInstance>(null)
  const setText = (typed: string) => {
    if (beingSaved) setBeingSaved(withText(beingSaved, typed))
    else store.type(typed, beginning)
  }
  const dictation = useDictation({ text: draft.text, onText: setText })
  const gone = () => forgetClosedBox(boxKey)
  const box = useBoxPresence(gone)

  const latest = useRef(draft)
  useLayoutEffect(() => {
    latest.current = draft
  })

  function type(typed: string): void {
    dictation.cancel()
    setText(typed)
  }

  function close(): void {
    if (box.isLeaving) return
    closeKeyboard()
    box.leave({ saving: false })
    if (store.leave()) showDraftSaved()
  }
  useCloseBeforePage(true, close)

  async function send<Added extends UnfinishedEdit>(saving: Saving<Draft, Added>): Promise<void> {
    if (!isNamed(draft) || dictation.isListening || box.isLeaving) return
    setNotSaved(null)
    const lineId = newId()
    let added: Added
    try {
      added = saving.addedBy(draft, lineId)
    } catch (error) {
      setNotSaved(whyRefused?.(error) ?? failure({ verb: 'save', object }))
      return
    }
    closeKeyboard()
    setBeingSaved(draft)
    store.take(added)
    box.leave({ saving: true })
    await new Promise((resolve) => setTimeout(resolve, AUTOCORRECT_DELAY_MS))
    if (!isNamed(latest.current)) return comeBack(added)
    try {
      await saving.save(saving.addedBy(latest.current, lineId))
    } catch (error) {
      appLog.error('capture.save_line', { object, cause: String(error) })
      tellNotSaved(added, whyRefused?.(error) ?? null)
      return
    }
    box.saveLanded()
  }

  function comeBack(added: UnfinishedEdit): void {
    store.giveBack(latest.current, added)
    setBeingSaved(null)
    box.comeBack()
  }

  function tellNotSaved(added: UnfinishedEdit, reason: string | null): void {
    if (getQuickAddBox()?.key !== boxKey) {
      store.giveBack(latest.current, added)
      const text = reason ?? failure({ verb: 'save', object, detail: 'kept as a draft' })
      showMessage({ kind: 'failure', text })
      return
    }
    setNotSaved(reason ?? failure({ verb: 'save', object }))
    comeBack(added)
    field.current?.focus()
  }

  return {
    draft,
    change: store.change,
    type,
    /**
     * Closes the box and saves the line. If that fails, the box reappears with the text. If another box is
     * open by then, a message reports the failure instead.
     */
    send: <Added extends UnfinishedEdit>(saving: Saving<Draft, Added>) => void send(saving),
    close,
    field,
    box,
    dictation,
    problem: notSaved === null ? dictation.problem : { text: notSaved },
  }
}
