import { useScreenInFront } from '@fendles/design/layers/screenInFront'
import { announce } from '@fendles/design/messages/announce'
import { useIsFocused } from 'expo-router'
import { useEffect, useRef } from 'react'
import { afterSlide } from './navigation/slides'

type Props = {
  /** Empty until it is known. */
  title: string
}

/** Tells screen readers which page has opened. Browsers also show its title in the tab and the history. */
export function PageTitle({ title }: Props) {
  const isFocused = useIsFocused()
  const isInFront = useScreenInFront() && isFocused
  const isAnnounced = useRef(false)
  useEffect(() => {
    if (!isInFront || title === '' || isAnnounced.current) return
    // Phones move to the first button of the new page when it has slid in, which would interrupt the title.
    return afterSlide(() => {
      isAnnounced.current = true
      announce(title)
    })
  }, [isInFront, title])
  return null
}
