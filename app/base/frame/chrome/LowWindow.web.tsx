import { type ReactNode, useEffect, useRef } from 'react'
import { type HostInstance, StyleSheet, useWindowDimensions, View } from 'react-native'
import { focusedFrameHideSignal } from './frameChrome'
import { LOW_WINDOW } from './frameHide'

type Props = {
  /** The height of what stands above the content and may scroll away. Null if that is hidden in another way. */
  headHeight: number | null
  children: ReactNode
}

/**
 * Makes its content higher in a low window, so that what stands above a list or a map can scroll away. Otherwise, there
 * would be hardly any room for the list.
 */
export function LowWindow({ headHeight, children }: Props) {
  const { height } = useWindowDimensions()
  const ref = useRef<HostInstance>(null)
  const isLow = headHeight !== null && height < LOW_WINDOW
  useEffect(() => {
    if (isLow) return scrollWithLists(ref.current as unknown as HTMLElement)
  }, [isLow])
  return (
    <View ref={ref} style={[styles.window, isLow && styles.scrolls]}>
      <View style={isLow ? { height: `calc(100% + ${headHeight}px)` as '100%' } : styles.window}>
        {children}
      </View>
    </View>
  )
}

/**
 * Scrolls the page together with the lists in it, because browsers would only scroll it at the end of a list. The tab
 * bar hides once the head has scrolled away.
 */
function scrollWithLists(page: HTMLElement): () => void {
  const listening = new AbortController()
  const options = { capture: true, passive: true, signal: listening.signal }
  const offsets = new WeakMap<HTMLElement, number>()
  let isByPerson = false
  const byPerson = (is: boolean) => () => {
    isByPerson = is
  }
  page.addEventListener('wheel', byPerson(true), options)
  page.addEventListener('touchmove', byPerson(true), options)
  page.addEventListener('scrollend', byPerson(false), options)
  const onScroll = ({ target }: Event) => {
    const list = target as HTMLElement
    const { scrollTop } = list
    if (isByPerson && list !== page) page.scrollBy(0, scrollTop - (offsets.get(list) ?? scrollTop))
    offsets.set(list, scrollTop)
    const isAway = page.scrollTop > (page.scrollHeight - page.clientHeight) / 2
    focusedFrameHideSignal.set(isAway ? 1 : 0)
  }
  page.addEventListener('scroll', onScroll, options)
  return () => listening.abort()
}

const styles = StyleSheet.create({
  window: { flex: 1 },
  scrolls: { overflowY: 'auto' } as object,
})
