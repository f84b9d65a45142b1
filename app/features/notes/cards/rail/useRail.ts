import { space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { useSharedValue } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { peekHeight, railRests } from './railRests'

/** Words that still aren't there by then keep the cards waiting no longer. */
const TEXT_LIMIT_MS = 3000
/** The rail's rows tell their heights one after another. */
const STANDS_STILL_MS = 60

type Options = {
  pageHeight: number
  barHeight: number
  /** Null until the note's words are drawn. */
  textHeight: number | null
}

export type Rail = ReturnType<typeof useRail>

/** Where the rail of a note rests, and where it is on its way. */
export function useRail({ pageHeight, barHeight, textHeight }: Options) {
  const { bottom } = useSafeAreaInsets()
  const [rest, setRest] = useState(0)
  /** 0 while there is no rail. */
  const [handleHeight, setHandleHeight] = useState(0)
  const [rowEnds, setRowEnds] = useState<RowEnds>({})
  /** Where on the page the rail begins just now. */
  const top = useSharedValue(0)
  /** Where the rail is, in rests: 0 is the lowest one, and 1.5 half-way between the next two. */
  const position = useSharedValue(0)

  const [isLate, setLate] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setLate, TEXT_LIMIT_MS, true)
    return () => clearTimeout(timer)
  }, [])

  const foot = Math.max(bottom, space.s2)
  const withPeek = handleHeight + peekHeight(Object.values(rowEnds)) + foot
  const isPaperFull = textHeight === null || barHeight + textHeight + withPeek > pageHeight
  // Over a long note only the tabs stay in sight.
  const restingHeight = isPaperFull ? handleHeight + foot : withPeek
  const heights = railRests({ pageHeight, barHeight, restingHeight })
  const tops = heights.map((height) => pageHeight - height)
  const [restingTop = pageHeight] = tops

  const [isPlaced, setPlaced] = useState(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: waits anew whenever its place changes
  useEffect(() => {
    if (handleHeight === 0) setPlaced(false)
    if (handleHeight === 0 || isPlaced) return
    const timer = setTimeout(setPlaced, STANDS_STILL_MS, true)
    return () => clearTimeout(timer)
  }, [handleHeight, isPlaced, restingTop])
  return {
    heights,
    /** Where on the page it begins at each rest. */
    tops,
    rest,
    setRest,
    top,
    position,
    restingTop,
    /** The words come first, and the cards aren't read before. */
    isWanted: pageHeight > 0 && (textHeight !== null || isLate),
    /** It has found its place. Seen sooner, it would move by itself. */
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
