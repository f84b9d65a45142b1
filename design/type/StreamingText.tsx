// Nothing uses this yet.

import { useEffect, useEffectEvent, useState } from 'react'
import type { StyleProp, TextStyle } from 'react-native'
import { useReducedMotion } from '../motion/useReducedMotion'
import { AppText } from './AppText'
import { type RevealOptions, revealDurationMs, revealedPrefix } from './wordReveal'

const TICK_MS = 16

type Props = {
  text: string
  style?: StyleProp<TextStyle>
  numberOfLines?: number
  onDone?(): void
  options?: RevealOptions
  testID?: string
}

export function StreamingText({ text, style, numberOfLines, onDone, options, testID }: Props) {
  const reduced = useReducedMotion()
  const [visibleText, setVisibleText] = useState(reduced ? text : '')
  const finish = useEffectEvent(() => onDone?.())
  const { wordIntervalMs, maxTotalMs } = options ?? {}

  useEffect(() => {
    if (reduced || text === '') {
      setVisibleText(text)
      finish()
      return
    }
    const pace = { wordIntervalMs, maxTotalMs }
    const start = Date.now()
    const total = revealDurationMs(text, pace)
    setVisibleText('')
    const timer = setInterval(() => {
      const elapsed = Date.now() - start
      if (elapsed < total) return setVisibleText(revealedPrefix(text, elapsed, pace))
      clearInterval(timer)
      setVisibleText(text)
      finish()
    }, TICK_MS)
    return () => clearInterval(timer)
  }, [text, reduced, wordIntervalMs, maxTotalMs])

  return (
    <AppText style={style} numberOfLines={numberOfLines} aria-label={text} testID={testID}>
      {visibleText}
    </AppText>
  )
}
