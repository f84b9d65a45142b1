import { Button, V2Text } from '@fendles/design'
import { measureHero } from '@fendles/design/hero/heroStore'
import { useHeroEntrance } from '@fendles/design/hero/useHeroEntrance'
import { onPigment, pigments } from '@fendles/design/pigments'
import { radius, size, space } from '@fendles/design/tokens'
import { useRef, useState } from 'react'
import { type HostInstance, Pressable, StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { FRAME_BUDGET_MS } from '../../frameMeter'
import { useFrameMeter } from '../../useFrameMeter'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

const KEY = 'gallery-tile'

export function MotionPage(props: GalleryPageProps) {
  return (
    <>
      <HeroSample {...props} />
      <FrameMeter {...props} />
    </>
  )
}

/** A tile that grows into a card, as one does when a screen opens from it. */
function HeroSample({ theme }: GalleryPageProps) {
  const [isOpen, setIsOpen] = useState(false)
  const tile = useRef<HostInstance>(null)
  const open = async () => {
    await measureHero(KEY, tile.current)
    setIsOpen(true)
  }
  return (
    <Section theme={theme} title="Hero entrance">
      {isOpen ? (
        <OpenCard onPress={() => setIsOpen(false)} />
      ) : (
        <Pressable ref={tile} role="button" onPress={() => void open()} style={styles.tile}>
          <V2Text style="name" color={onPigment.title}>
            Travel
          </V2Text>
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
          <V2Text style="title" color={onPigment.title}>
            Travel
          </V2Text>
        </Pressable>
      </Animated.View>
    </View>
  )
}

function FrameMeter({ theme }: GalleryPageProps) {
  const { running, report, start, stop } = useFrameMeter()
  return (
    <Section theme={theme} title="Frame meter">
      <Button
        theme={theme}
        kind="secondary"
        label={running ? 'Stop' : 'Start'}
        onPress={running ? stop : start}
      />
      {report && (
        <V2Text style="footnote" color={theme.color.secondary} tabular>
          {`${report.frames} frames, mean ${report.meanMs} ms, worst ${report.worstMs} ms, ${report.overBudget} over ${FRAME_BUDGET_MS} ms`}
        </V2Text>
      )}
    </Section>
  )
}

const surface = { backgroundColor: pigments.azure.fill, borderRadius: radius.lg }

const styles = StyleSheet.create({
  tile: {
    ...surface,
    width: size.fendleTileWidth,
    height: size.subFendleTileHeight,
    padding: space.s3,
  },
  room: { paddingTop: space.s10 },
  card: { ...surface, height: size.cardLarge },
  fill: { flex: 1, padding: space.s4 },
})
