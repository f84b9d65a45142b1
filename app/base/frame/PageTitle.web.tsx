import { isFocusLost, PAGE_START } from '@fendles/design/layers/returnFocus'
import { useScreenInFront } from '@fendles/design/layers/screenInFront'
import { UNSEEN } from '@fendles/design/type/unseen'
import { useIsFocused } from 'expo-router'
import { useEffect, useRef } from 'react'

const APP_NAME = 'Fendles'

/**
 * An invisible text at the start of the page, which has the focus when the page opens. Screen readers then say the
 * title, and the Tab key goes to the first control.
 */
export function PageTitle({ title }: { title: string }) {
  const isFocused = useIsFocused()
  const isInFront = useScreenInFront() && isFocused
  const start = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!isInFront) return
    document.title = title === '' || title === APP_NAME ? APP_NAME : `${title}, ${APP_NAME}`
  }, [isInFront, title])
  const isKnown = title !== ''
  useEffect(() => {
    if (!isInFront || !isKnown) return
    // Fields and controls that have taken the focus keep it. The text of a note on the previous page lets go of it a
    // little later.
    const timer = setTimeout(() => {
      if (isFocusLost()) start.current?.focus({ preventScroll: true })
    }, 50)
    return () => clearTimeout(timer)
  }, [isInFront, isKnown])
  return (
    <div ref={start} tabIndex={-1} {...{ [PAGE_START]: '' }} style={UNSEEN}>
      {title}
    </div>
  )
}
