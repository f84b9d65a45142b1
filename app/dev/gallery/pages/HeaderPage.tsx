import { ViewSwitcher } from '@fendles/design/controls/ViewSwitcher'
import {
  CalendarTabGlyph,
  ChatTabGlyph,
  FendlesTabGlyph,
  HomeTabGlyph,
  libraryPageGlyph,
  MapTabGlyph,
} from '@fendles/design/glyphs/sizedGlyphs'
import { HeaderCircles } from '@fendles/design/header/HeaderCircles'
import { UnderlineTabs } from '@fendles/design/tabs/UnderlineTabs'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSharedValue, withTiming } from 'react-native-reanimated'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

export function HeaderPage({ report }: GalleryPageProps) {
  const { color } = useTheme()
  return (
    <>
      <Section title="Header circles">
        <HeaderCircles
          onSearch={() => report('search')}
          onAsk={() => report('ask')}
          onOpenSettings={() => report('settings')}
          initials="AL"
        />
        <HeaderCircles onOpenSettings={() => report('settings')} />
      </Section>
      <Section title="Underline tabs">
        <TabsSample labels={['Today', 'Upcoming', 'No date']} />
        <View style={styles.narrow}>
          <TabsSample labels={['All of today', 'Upcoming', 'Without a date']} />
        </View>
      </Section>
      <Section title="View switcher">
        <SwitcherSample report={report} />
      </Section>
      <Section title="Glyph set">
        <View style={styles.row}>
          {['Places', 'Articles', 'Notes', 'Tasks', 'Websites', 'Recipes'].map((page) => {
            const Drawing = libraryPageGlyph(page)
            return Drawing && <Drawing key={page} color={color.ink} />
          })}
        </View>
        {[false, true].map((active) => (
          <View key={String(active)} style={styles.row}>
            {[HomeTabGlyph, FendlesTabGlyph, MapTabGlyph, CalendarTabGlyph, ChatTabGlyph].map(
              (Drawing, index) => (
                <Drawing key={tabs[index]} color={color.ink} active={active} />
              ),
            )}
          </View>
        ))}
      </Section>
    </>
  )
}

const tabs = ['home', 'fendles', 'map', 'calendar', 'chat']

function TabsSample({ labels }: { labels: string[] }) {
  const [selected, setSelected] = useState(labels[0] ?? '')
  const position = useSharedValue(0)
  return (
    <UnderlineTabs
      label="Lists"
      tabs={labels.map((label) => ({ key: label, label }))}
      position={position}
      testID="gallery-tabs"
      selected={selected}
      onPress={(key) => {
        setSelected(key)
        position.set(withTiming(labels.indexOf(key)))
      }}
    />
  )
}

function SwitcherSample({ report }: Pick<GalleryPageProps, 'report'>) {
  const [view, setView] = useState('map')
  return (
    <View style={styles.row}>
      <ViewSwitcher
        accessibilityLabel="How places show"
        testID="switcher"
        segments={[
          { value: 'map', label: 'Map' },
          { value: 'list', label: 'List' },
          { value: 'photos', label: 'Photos' },
        ]}
        value={view}
        onSelect={(value) => {
          report(`view: ${value}`)
          setView(value)
        }}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s4 },
  narrow: { width: 240 },
})
