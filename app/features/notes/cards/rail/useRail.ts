import { space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { useSharedValue } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { peekHeight, railStopHeights } from './railStopHeights'

/** The cards appear after this time even if the note's text hasn't been drawn yet. */
const TEXT_TIMEOUT_MS = 3000
/**
 * The rail appears once its position hasn't changed for this long, because its rows report their heights one after
 * another.
 */
const SETTLE_MS = 60

type Options = {
  pageHeight: number
  barHeight: number
  /** Null until the note's text has been drawn. */
  textHeight: number | null
}

export type Rail = ReturnType<typeof useRail>

/** The rail holds a note's cards and can be pulled up over the note. */
export function useRail({ pageHeight, barHeight, textHeight }: Options) {
  const { bottom } = useSafeAreaInsets()
  const [snapIndex, setSnapIndex] = useState(0)
  /** 0 while there is no rail. */
  const [handleHeight, setHandleHeight] = useState(0)
  const [rowEnds, setRowEnds] = useState<RowEnds>({})
  /** The current top edge of the rail on the page. */
  const top = useSharedValue(0)
  /** The rail's position in stops: 0 is closed, and 0.5 is half-way to the next stop. */
  const position = useSharedValue(0)

  const [isLate, setLate] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setLate, TEXT_TIMEOUT_MS, true)
    return () => clearTimeout(timer)
  }, [])

  const foot = Math.max(bottom, space.s2)
  const withPeek = handleHeight + peekHeight(Object.values(rowEnds)) + foot
  const isPageFull = textHeight === null || barHeight + textHeight + withPeek > pageHeight
  // Below a long note, only the rail's tabs are visible.
  const restingHeight = isPageFull ? handleHeight + foot : withPeek
  const heights = railStopHeights({ pageHeight, barHeight, restingHeight })
  const tops = heights.map((height) => pageHeight - height)
  const [restingTop = pageHeight] = tops

  const [isPlaced, setPlaced] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: starts waiting again whenever the position changes
  useEffect(() => {
    if (handleHeight === 0) setPlaced(false)
    if (handleHeight === 0 || isPlaced) return
    const timer = setTimeout(setPlaced, SETTLE_MS, true)
    return () => clearTimeout(timer)
  }, [handleHeight, isPlaced, restingTop])
  return {
    heights,
    /** The rail's top edge on the page at each stop. */
    tops,
    snapIndex,
    setSnapIndex,
    top,
    position,
    restingTop,
    /** The cards are read after the text has been drawn, so that they don't delay it. */
    isWanted: pageHeight > 0 && (textHeight !== null || isLate),
    /** The rail has reached its position. If it were visible earlier, it would jump. */
    isPlaced,
    setHandleHeight,
    setRowEnd(row: string, end: number | null) {
      setRowEnds((ends) => withRowEnd(row, end, ends))
    },
  }
}

type RowEnds = Record<string, number>

function withRowEnd(row: string, end: number | null, { [row]: _, ...others }: RowEnds): RowEnds {
  return end === null ? others : { ...others, [row]: end }
}
