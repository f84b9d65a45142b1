import { AppText, Button } from '@fendles/design'
import { measureHero } from '@fendles/design/hero/heroStore'
import { useHeroEntrance } from '@fendles/design/hero/useHeroEntrance'
import { onPigment, pigments } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { useRef, useState } from 'react'
import { type HostInstance, Pressable, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { FRAME_BUDGET_MS } from '../../frameMeter'
import { useFrameMeter } from '../../useFrameMeter'
import { Section } from '../Section'

const KEY = 'gallery-tile'

export function MotionPage() {
  return (
    <>
      <HeroSample />
      <FrameMeter />
    </>
  )
}

/** A tile that grows into a card, as tiles do when they open a screen. */
function HeroSample() {
  const [isOpen, setIsOpen] = useState(false)
  const tile = useRef<HostInstance>(null)
  const open = async () => {
    await measureHero(KEY, tile.current)
    setIsOpen(true)
  }
  return (
    <Section title="Hero entrance">
      {isOpen ? (
        <OpenCard onPress={() => setIsOpen(false)} />
      ) : (
        <Pressable ref={tile} role="button" onPress={() => void open()} style={styles.tile}>
          <AppText type="name" color={onPigment.title}>
            Travel
          </AppText>
        </Pressable>
      )}
    </Section>
  )
}

function OpenCard({ onPress }: { onPress(): void }) {
  const { ref, style, onLayout } = useHeroEntrance(KEY)
  return (
    <View style={styles.room}>
      <Animated.View ref={ref} onLayout={onLayout} style={[styles.card, style]}>
        <Pressable role="button" onPress={onPress} style={styles.fill}>
          <AppText type="title" color={onPigment.title}>
            Travel
          </AppText>
        </Pressable>
      </Animated.View>
    </View>
  )
}

function FrameMeter() {
  const { color } = useTheme()
  const { running, report, start, stop } = useFrameMeter()
  return (
    <Section title="Frame meter">
      <Button
        kind="secondary"
        label={running ? 'Stop' : 'Start'}
        onPress={running ? stop : start}
      />
      {report && (
        <AppText type="footnote" color={color.secondary} tabular>
          {`${report.frames} frames, mean ${report.meanMs} ms, worst ${report.worstMs} ms, ${report.overBudget} over ${FRAME_BUDGET_MS} ms`}
        </AppText>
      )}
    </Section>
  )
}

const surface = { backgroundColor: pigments.azure.fill, borderRadius: radius.lg }

const styles = StyleSheet.create({
  tile: {
    ...surface,
    width: 174,
    height: 104,
    padding: space.s3,
  },
  room: { paddingTop: space.s10 },
  card: { ...surface, height: size.cardLarge },
  fill: { flex: 1, padding: space.s4 },
})
