import { decision } from '@fendles/core/wording/decision'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { askDecision } from './askDecision'
import { useIsMounted } from './useIsMounted'

/**
 * For a sheet with a form, so that closing the sheet doesn't lose what was typed. The form reports its edits with
 * `useReportEdits`. Pass `hasEdits` as the sheet's `busy`, because a swipe would close the sheet without asking.
 */
export function useUnsavedEdits() {
  const [hasEdits, setHasEdits] = useState(false)
  /** In a ref too, because the sheet may be closed before it has rendered again. */
  const latest = useRef(false)
  const isMounted = useIsMounted()
  const onEdits: ReportEdits = (reported) => {
    latest.current = reported === true
    setHasEdits(latest.current)
  }
  const discardAfterAsking = (discard: () => void) => {
    if (!latest.current) discard()
    // A sheet also closes when its page disappears. Then there is no form to return to.
    else if (isMounted.current) askToDiscardEdits(discard)
  }
  return { hasEdits, onEdits, discardAfterAsking }
}

/** Null when the form is removed. */
export type ReportEdits = (hasEdits: boolean | null) => void

export function useReportEdits(hasEdits: boolean, onEdits: ReportEdits): void {
  const report = useEffectEvent(onEdits)
  useEffect(() => {
    report(hasEdits)
    return () => report(null)
  }, [hasEdits])
}

export function askToDiscardEdits(discard: () => void): void {
  askDecision(ASK_DISCARD, discard)
}

const ASK_DISCARD = decision({
  question: 'Discard your changes',
  body: 'Your changes aren’t saved yet.',
  confirm: 'Discard',
  cancel: 'Keep editing',
  destructive: true,
})
