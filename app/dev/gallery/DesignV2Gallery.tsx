import { V2Text } from '@fendles/design'
import {
  AURA_WEATHER_NAMES,
  type GroundPreference,
  type WeatherMood,
} from '@fendles/design/grounds'
import type { ThemeMode } from '@fendles/design/palettes'
import { useAppearance } from '@fendles/design/theme/AppearanceProvider'
import { useV2Theme } from '@fendles/design/theme/useV2Theme'
import { layout, radius, space } from '@fendles/design/tokens'
import { useLocalSearchParams, useRouter } from 'expo-router'
import { useEffect, useState } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { galleryPages } from './galleryPages'

type Mood = WeatherMood | 'plain'

const MODES: ThemeMode[] = ['light', 'dark']
const MOODS: Mood[] = [...AURA_WEATHER_NAMES, 'plain']

type Parameters = { page?: string; mode?: ThemeMode; mood?: Mood }

/** Every piece of the design kit in each of its states, in any mode and mood. */
export function DesignV2Gallery() {
  const { page = 'type', mode, mood } = useLocalSearchParams<Parameters>()
  const appearance = useAppearance()
  const theme = useV2Theme()
  const router = useRouter()
  const insets = useSafeAreaInsets()
  const [words, report] = useState('')
  const open = galleryPages.find(({ id }) => id === page) ?? galleryPages[0]
  const titles = galleryPages.map(({ id, title }) => ({ value: id, label: title }))

  // The app's own choice, so that menus and sheets, which stand outside this screen, follow too.
  const { choose } = appearance
  useEffect(() => {
    if (mode) choose({ theme: mode })
    if (mood) choose({ ground: groundOf(mood) })
  }, [mode, mood, choose])

  return (
    <ScrollView contentContainerStyle={[styles.content, { paddingTop: insets.top + space.s4 }]}>
      <V2Text style="largeTitle" color={theme.color.ink} role="heading">
        Design
      </V2Text>
      <Switches
        testID="gallery-pages"
        options={titles}
        chosen={page}
        onChoose={(id) => router.setParams({ page: id })}
      />
      <Switches
        options={asOptions(MODES)}
        chosen={appearance.mode}
        onChoose={(theme) => choose({ theme })}
      />
      <Switches
        options={asOptions(MOODS)}
        chosen={String(appearance.ground)}
        onChoose={(mood) => choose({ ground: groundOf(mood) })}
      />
      <V2Text style="footnote" color={theme.color.secondary} testID="gallery-report">
        {words}
      </V2Text>
      {open && <open.Page theme={theme} report={report} />}
    </ScrollView>
  )
}

function groundOf(mood: Mood): GroundPreference {
  return mood === 'plain' ? { kind: 'plain' } : { kind: 'mood', mood }
}

function asOptions<Value extends string>(values: readonly Value[]) {
  return values.map((value) => ({ value, label: value }))
}

type SwitchesProps<Value extends string> = {
  options: { value: Value; label: string }[]
  chosen: string
  onChoose(value: Value): void
  testID?: string
}

function Switches<Value extends string>(props: SwitchesProps<Value>) {
  const { options, chosen, onChoose, testID } = props
  const { color } = useV2Theme()
  return (
    <View style={styles.switches} testID={testID}>
      {options.map(({ value, label }) => {
        const on = value === chosen
        return (
          <Pressable
            key={value}
            role="button"
            aria-pressed={on}
            onPress={() => onChoose(value)}
            style={[styles.switch, { backgroundColor: on ? color.accent : color.well }]}
          >
            <V2Text style="caption" color={on ? color.accentOn : color.ink}>
              {label}
            </V2Text>
          </Pressable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  content: { paddingHorizontal: layout.gutter, paddingBottom: space.s10, gap: space.s3 },
  switches: { flexDirection: 'row', flexWrap: 'wrap', gap: space.s1 },
  switch: { paddingVertical: space.s2, paddingHorizontal: space.s3, borderRadius: radius.pill },
})
