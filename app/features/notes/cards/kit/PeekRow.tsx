import {
  createContext,
  type ReactNode,
  type RefObject,
  useContext,
  useEffect,
  useEffectEvent,
  useId,
  useRef,
} from 'react'
import { type HostInstance, View } from 'react-native'

type PeekRows = {
  card: RefObject<HostInstance | null>
  /** `end` is the row's bottom edge, in points from the card's top. Null when the row is removed. */
  onRowEnd(row: string, end: number | null): void
}

/**
 * Below a note is a panel of cards that can be pulled up. While closed, it shows the first rows of the first card, so
 * these rows report their positions here. The context is null in all other cards.
 */
export const PeekRowsContext = createContext<PeekRows | null>(null)

/** A row of a card. If possible, the closed panel shows only whole rows. */
export function PeekRow({ children }: { children: ReactNode }) {
  const id = useId()
  const row = useRef<HostInstance>(null)
  const peek = useContext(PeekRowsContext)

  const measure = () => {
    const card = peek?.card.current
    if (!card) return
    const tell = (_left: number, top: number, _width: number, height: number) =>
      peek.onRowEnd(id, top + height)
    row.current?.measureLayout(card, tell)
  }
  const leave = useEffectEvent(() => peek?.onRowEnd(id, null))
  useEffect(() => () => leave(), [])
  return (
    <View ref={row} onLayout={measure}>
      {children}
    </View>
  )
}
