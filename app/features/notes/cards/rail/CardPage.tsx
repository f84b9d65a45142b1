import { reachedByKey } from '@fendles/design/keyboard/reachedByKey'
import { BottomSheetScrollView, type BottomSheetScrollViewMethods } from '@gorhom/bottom-sheet'
import {
  createContext,
  type EffectCallback,
  type ReactNode,
  useContext,
  useEffect,
  useRef,
} from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import { CardFollowContext, useCardFollow } from '../kit/cardFollow'
import { PeekRowsContext } from '../kit/PeekRow'
import { useSidewaysSwipe } from './useSidewaysSwipe'

type Props = {
  isShown: boolean
  /** The rail is fully open. */
  isOpen: boolean
  /** The height of the part of the page that is below the window's bottom edge or too close to it. */
  hidden: number
  /** Receives a row's bottom edge, so that a closed rail shows whole rows of the first card. */
  onRowEnd?(row: string, end: number | null): void
  /** The keyboard focus moved to a row that may be below the window's bottom edge. */
  onReached(): void
  /** The focus entered or left the card. */
  onFocusChange(isInside: boolean): void
  children: ReactNode
}

/** One of a note's cards on the rail, the sheet that can be pulled up over the note. */
export function CardPage({ isShown, isOpen, hidden, onRowEnd, children, ...props }: Props) {
  const scroll = useRef<BottomSheetScrollViewMethods>(null)
  const page = useRef<HostInstance>(null)
  const card = useRef<HostInstance>(null)
  const { follow, toTop } = useCardFollow({ scroll, page, hidden, card })
  useSidewaysSwipe(page)
  // Touch can only scroll the card while the rail is fully open. When the rail is lowered, scroll back to the top, so
  // that the first rows stay within reach. Repeat this at each new height, because a mouse can scroll a half-open card.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `hidden` changes with the rail's height
  useEffect(() => {
    if (!isOpen) toTop()
  }, [isOpen, hidden])
  return (
    <ShownContext value={isShown}>
      <View
        ref={page}
        onFocus={() => props.onFocusChange(true)}
        onBlur={() => props.onFocusChange(false)}
        style={styles.page}
      >
        <BottomSheetScrollView
          ref={scroll}
          focusHook={focusHook}
          keyboardShouldPersistTaps="handled"
          onFocus={(event) => reachedByKey(event) && props.onReached()}
          style={styles.page}
          contentContainerStyle={{ paddingBottom: hidden }}
        >
          <View ref={card}>
            <PeekRowsContext value={onRowEnd ? { card, onRowEnd } : null}>
              <CardFollowContext value={isShown && isOpen ? follow : null}>
                {children}
              </CardFollowContext>
            </PeekRowsContext>
          </View>
        </BottomSheetScrollView>
      </View>
    </ShownContext>
  )
}

const ShownContext = createContext(false)

/** Passed as `focusHook`, so that the sheet tracks the scroll view of the visible card. It can only track one. */
function useWhileShown(effect: EffectCallback): void {
  const isShown = useContext(ShownContext)
  useEffect(() => (isShown ? effect() : undefined), [effect, isShown])
}
// The React Compiler skips components that pass on a hook under a name that starts with "use", so it gets another name.
const focusHook = useWhileShown

const styles = StyleSheet.create({ page: { flex: 1 } })
