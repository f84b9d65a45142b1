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
  /** Only then it scrolls. */
  isOpen: boolean
  /** How much of the page's foot lies below the window. */
  hidden: number
  /** Told of the card that looks out from under the note. */
  onRowEnd?(row: string, end: number | null): void
  /** The keyboard has gone to a row, which the rail may not show yet. */
  onReached(): void
  children: ReactNode
}

/** One card of the rail. A finger scrolls it once the rail is fully open. */
export function CardPage({ isShown, isOpen, hidden, onRowEnd, onReached, children }: Props) {
  const scroll = useRef<BottomSheetScrollViewMethods>(null)
  const page = useRef<HostInstance>(null)
  const card = useRef<HostInstance>(null)
  const { follow, toTop } = useCardFollow({ scroll, page, hidden, card })
  useSidewaysSwipe(page)
  // Nobody could scroll back to its first rows. A mouse scrolls a half open card too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it changes with every rest
  useEffect(() => {
    if (!isOpen) toTop()
  }, [isOpen, hidden])
  return (
    <ShownContext value={isShown}>
      <View ref={page} style={styles.page}>
        <BottomSheetScrollView
          ref={scroll}
          focusHook={focusHook}
          keyboardShouldPersistTaps="handled"
          onFocus={(event) => reachedByKey(event) && onReached()}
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

/** The sheet follows one scroll view at a time: that of the card in view. */
function useWhileShown(effect: EffectCallback): void {
  const isShown = useContext(ShownContext)
  useEffect(() => (isShown ? effect() : undefined), [effect, isShown])
}
// React's compiler leaves out a component that hands on a hook by its own name.
const focusHook = useWhileShown

const styles = StyleSheet.create({ page: { flex: 1 } })
