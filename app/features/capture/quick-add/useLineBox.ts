import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { newBoxGone, newBoxNow } from '@fendles/app/parts/capture/quickAddBox'
import { useDictation } from '@fendles/app/parts/voice/useDictation'
import { failure } from '@fendles/core/wording/failure'
import { putKeyboardAway } from '@fendles/design/keyboard/putKeyboardAway'
import { useCloseBeforePage } from '@fendles/design/layers/closeBeforePage'
import { useLayoutEffect, useRef, useState, useSyncExternalStore } from 'react'
import type { TextInputInstance } from 'react-native'
import { tellKept } from '../saving/tellKept'
import type { KeptLine } from './keptLines'
import { useBoxPresence } from './useBoxPresence'
import { isNamed, type LineDraft, withText } from './withText'

type Line<Draft extends LineDraft> = {
  boxKey: number
  kept: KeptLine<Draft>
  /** What a line has that is begun here. */
  beginning?: Partial<Draft>
  /** "that task" */
  object: string
  /** What the person reads where it can't be saved for a reason of its own. */
  whyRefused?(error: unknown): string | null
}

/** Phones correct the last word only as the keyboard goes, and tell of it a moment later. */
const CORRECTION_MS = 50

export type LineBox<Draft extends LineDraft> = ReturnType<typeof useLineBox<Draft>>

/** A box in which one writes something new in one line, over whatever screen shows. */
export function useLineBox<Draft extends LineDraft>(line: Line<Draft>) {
  const { boxKey, kept, beginning, object, whyRefused } = line
  const unfinished = useSyncExternalStore(kept.subscribe, kept.get)
  /** Once it is on its way, the next one may be written. */
  const [sent, setSent] = useState<Draft | null>(null)
  const draft = sent ?? unfinished
  const [notSaved, setNotSaved] = useState<string | null>(null)
  const field = useRef<TextInputInstance>(null)
  const setText = (typed: string) => {
    if (sent) setSent(withText(sent, typed))
    else kept.type(typed, beginning)
  }
  const dictation = useDictation({ text: draft.text, onText: setText })
  const gone = () => newBoxGone(boxKey)
  const box = useBoxPresence(gone)

  const latest = useRef(draft)
  useLayoutEffect(() => {
    latest.current = draft
  })

  function type(typed: string): void {
    dictation.leave()
    setText(typed)
  }

  function close(): void {
    if (box.isLeaving) return
    putKeyboardAway()
    box.leave({ saving: false })
    if (kept.leave()) tellKept()
  }
  useCloseBeforePage(true, close)

  async function send(save: (draft: Draft) => Promise<void>): Promise<void> {
    if (!isNamed(draft) || dictation.isListening || box.isLeaving) return
    setNotSaved(null)
    putKeyboardAway()
    setSent(draft)
    kept.take()
    box.leave({ saving: true })
    await new Promise((resolve) => setTimeout(resolve, CORRECTION_MS))
    if (!isNamed(latest.current)) return comeBack()
    try {
      await save(latest.current)
    } catch (error) {
      appLog.error('capture.save_line', { object, cause: String(error) })
      tellNotSaved(whyRefused?.(error) ?? null)
      return
    }
    box.saveLanded()
  }

  function comeBack(): void {
    kept.giveBack(latest.current)
    setSent(null)
    box.comeBack()
  }

  function tellNotSaved(reason: string | null): void {
    if (newBoxNow()?.key !== boxKey) {
      const still = kept.giveBack(latest.current) ? 'kept as a draft' : undefined
      showMessage({
        kind: 'failure',
        text: reason ?? failure({ verb: 'save', object, still }),
      })
      return
    }
    setNotSaved(reason ?? failure({ verb: 'save', object }))
    comeBack()
    field.current?.focus()
  }

  return {
    draft,
    change: kept.change,
    type,
    /** The box goes, and comes back with its words where they couldn't be saved. */
    send: (save: (draft: Draft) => Promise<void>) => void send(save),
    close,
    field,
    box,
    dictation,
    problem: notSaved === null ? dictation.problem : { text: notSaved },
  }
}
