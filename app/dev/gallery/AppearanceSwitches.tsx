import { moodStops } from '@fendles/design/aura'
import { Segmented } from '@fendles/design/controls/Segmented'
import { type GroundPreference, MOOD_NAMES, type Mood } from '@fendles/design/grounds'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { palettes } from '@fendles/design/palettes'
import { useAppearance } from '@fendles/design/theme/AppearanceProvider'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export type GalleryGround = Mood | 'plain'

const MODES = ['light', 'dark'] as const
const GROUNDS: GalleryGround[] = [...MOOD_NAMES, 'plain']

export function AppearanceSwitches() {
  const { mode, choose } = useAppearance()
  return (
    <View style={styles.row}>
      <Segmented
        label="Appearance"
        items={[{ label: 'Light' }, { label: 'Dark' }]}
        active={MODES.indexOf(mode)}
        onChange={(index) => choose({ theme: MODES[index] })}
      />
      {/* In dark mode, all backgrounds are plain. */}
      {mode === 'light' && (
        <View style={styles.moods}>
          {GROUNDS.map((mood) => (
            <MoodSwatch key={mood} mood={mood} />
          ))}
        </View>
      )}
    </View>
  )
}

function MoodSwatch({ mood }: { mood: GalleryGround }) {
  const { ground, choose } = useAppearance()
  const { color } = useTheme()
  const isChosen = ground === mood
  const { ground: flat } = palettes.light
  const { front, back } = mood === 'plain' ? { front: flat, back: flat } : moodStops[mood]
  return (
    <SurfacePressable
      aria-label={mood}
      aria-pressed={isChosen}
      onPress={() => choose({ ground: groundOf(mood) })}
      surface={() => [
        styles.swatch,
        isChosen ? { borderColor: color.ink, borderWidth: 2 } : { borderColor: color.hairline },
      ]}
    >
      <View style={styles.halves}>
        <View style={[styles.half, { backgroundColor: front }]} />
        <View style={[styles.half, { backgroundColor: back }]} />
      </View>
    </SurfacePressable>
  )
}

export function groundOf(mood: GalleryGround): GroundPreference {
  return mood === 'plain' ? { kind: 'plain' } : { kind: 'mood', mood }
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.s3,
  },
  moods: { flexDirection: 'row', gap: space.s2 },
  swatch: {
    width: size.control,
    height: size.control,
    borderRadius: size.control / 2,
    borderWidth: 1,
  },
  halves: { flex: 1, borderRadius: size.control / 2, overflow: 'hidden' },
  half: { flex: 1 },
})
