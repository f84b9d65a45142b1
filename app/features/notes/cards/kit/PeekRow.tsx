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
  /** Holds all that the card draws. */
  card: RefObject<HostInstance | null>
  /** Where a row ends, in points from the card's top; null when it has gone. */
  onRowEnd(row: string, end: number | null): void
}

/** Null on every card that doesn't look out from under the note. */
export const PeekRowsContext = createContext<PeekRows | null>(null)

/**
 * A part of a card that is seen whole or not at all while the rail rests. Every `CardRow` is one by
 * itself.
 */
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
