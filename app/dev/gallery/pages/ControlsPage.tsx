import { HeaderControl } from '@fendles/design'
import { Checkbox } from '@fendles/design/controls/Checkbox'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { SearchField } from '@fendles/design/controls/SearchField'
import { Segmented } from '@fendles/design/controls/Segmented'
import { SettingsSwitch } from '@fendles/design/controls/SettingsSwitch'
import { TextButton } from '@fendles/design/controls/TextButton'
import { CalendarIcon, CaretLeftIcon, MapIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

export function ControlsPage({ report }: GalleryPageProps) {
  const [ticked, setTicked] = useState(true)
  const [on, setOn] = useState(true)
  const [words, setWords] = useState('')
  const [segment, setSegment] = useState(0)
  const say = (what: string) => () => report(what)
  return (
    <>
      <Section title="Header control">
        <View style={styles.row}>
          <HeaderControl glyph={CaretLeftIcon} label="Back" onPress={say('header: back')} />
          <HeaderControl glyph={SearchIcon} label="Search" onPress={say('header: search')} />
          <HeaderControl glyph={SearchIcon} label="Busy" busy />
        </View>
      </Section>
      <Section title="Glyph button">
        <View style={styles.row}>
          <GlyphButton glyph={SearchIcon} label="Find" onPress={say('glyph: find')} />
          <GlyphButton glyph={MapIcon} label="Map" isDisabled onPress={say('glyph: map')} />
        </View>
      </Section>
      <Section title="Checkbox">
        <View style={styles.row}>
          <Checkbox
            checked={ticked}
            label="Buy plums"
            testID="gallery-checkbox"
            onToggle={() => setTicked(!ticked)}
          />
          <Checkbox checked={!ticked} label="Bake the tart" onToggle={() => setTicked(!ticked)} />
        </View>
      </Section>
      <Section title="Settings switch">
        <View style={styles.row}>
          <SettingsSwitch
            value={on}
            onValueChange={setOn}
            accessibilityLabel="Reminders"
            testID="gallery-switch"
          />
          <SettingsSwitch
            value
            onValueChange={setOn}
            accessibilityLabel="Unsettled"
            indeterminate
          />
          <SettingsSwitch value onValueChange={setOn} accessibilityLabel="Locked on" disabled />
          <SettingsSwitch
            value={false}
            onValueChange={setOn}
            accessibilityLabel="Locked off"
            disabled
          />
        </View>
      </Section>
      <Section title="Segmented control">
        <Segmented
          label="Period"
          items={[{ label: 'Day' }, { label: 'Week' }, { label: 'Month' }]}
          active={segment}
          onChange={setSegment}
        />
        <Segmented
          label="View"
          items={[
            { label: 'Calendar', glyph: CalendarIcon },
            { label: 'Map', glyph: MapIcon },
          ]}
          active={segment}
          onChange={setSegment}
        />
      </Section>
      <Section title="Search field">
        <SearchField value={words} onChangeText={setWords} testID="gallery-search" />
        <SearchField value="Plum tart" onChangeText={setWords} label="Search recipes" />
      </Section>
      <Section title="Text button">
        <View style={styles.row}>
          <TextButton label="Discard" inset={false} onPress={say('text button: ink')} />
          <TextButton
            label="Open Settings"
            inset={false}
            tone="accent"
            onPress={say('text button: accent')}
          />
          <TextButton label="Not now" inset={false} disabled onPress={say('never')} />
        </View>
      </Section>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: space.s3 },
})
