import { Ground } from '@fendles/design/Ground'
import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useEffect, useEffectEvent, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { shouldShowFirstOpenIntro } from './firstOpen'

export function FirstOpenIntro() {
  const reduced = useReducedMotion()
  const [isPlaying, setPlaying] = useState(() => shouldShowFirstOpenIntro({ reduced }))
  if (!isPlaying || reduced) return null
  return <Opening onDone={() => setPlaying(false)} />
}

const INTRO_MS = 1400

function Opening({ onDone }: { onDone(): void }) {
  const finish = useEffectEvent(onDone)
  useEffect(() => {
    const ending = setTimeout(finish, INTRO_MS)
    return () => clearTimeout(ending)
  }, [])
  return (
    <Pressable
      role="button"
      aria-label="Skip opening animation"
      onPress={onDone}
      style={styles.cover}
    >
      <Ground />
      <View style={styles.mark}>
        {LOGO_SQUARES.map(({ color, ...look }, index) => (
          <FadeInOnce
            key={look.left}
            durationMs={420}
            delayMs={index * 180}
            fromScale={0.6}
            style={[styles.square, look, { backgroundColor: color }]}
          >
            {null}
          </FadeInOnce>
        ))}
      </View>
    </Pressable>
  )
}

const LOGO_SQUARES = [
  { color: '#0033A0', left: 0, top: 0, borderRadius: 40 },
  { color: '#EA8470', left: 37, top: 37, borderRadius: 31 },
  { color: '#FFD2C9', left: 74, top: 74, borderRadius: 23 },
  { color: '#0033A0', left: 102, top: 102, right: 28, bottom: 28, borderRadius: 15 },
]

const styles = StyleSheet.create({
  cover: {
    position: 'absolute',
    inset: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  mark: { width: 160, height: 160 },
  square: { position: 'absolute', right: 0, bottom: 0 },
})
