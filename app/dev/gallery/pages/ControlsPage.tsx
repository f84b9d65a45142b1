import { HeaderControl } from '@fendles/design'
import { Checkbox } from '@fendles/design/controls/Checkbox'
import { SearchField } from '@fendles/design/controls/SearchField'
import { Segmented } from '@fendles/design/controls/Segmented'
import { SettingsSwitch } from '@fendles/design/controls/SettingsSwitch'
import { TextButton } from '@fendles/design/controls/TextButton'
import {
  CalendarIcon,
  CaretLeftIcon,
  MapIcon,
  SearchIcon,
  SparklesIcon,
} from '@fendles/design/glyphs/icons'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

export function ControlsPage({ theme, report }: GalleryPageProps) {
  const [ticked, setTicked] = useState(true)
  const [on, setOn] = useState(true)
  const [words, setWords] = useState('')
  const [segment, setSegment] = useState(0)
  const say = (what: string) => () => report(what)
  return (
    <>
      <Section theme={theme} title="Header control">
        <View style={styles.row}>
          <HeaderControl
            theme={theme}
            glyph={CaretLeftIcon}
            label="Back"
            onPress={say('header: back')}
          />
          <HeaderControl
            theme={theme}
            glyph={SearchIcon}
            label="Search"
            tone="well"
            onPress={say('header: search')}
          />
          <HeaderControl
            theme={theme}
            glyph={SparklesIcon}
            label="Ask"
            accent
            onPress={say('header: ask')}
          />
          <HeaderControl theme={theme} glyph={SearchIcon} label="Busy" busy />
          <HeaderControl theme={theme} glyph={SparklesIcon} label="Busy accent" accent busy />
        </View>
      </Section>
      <Section theme={theme} title="Checkbox">
        <View style={styles.row}>
          <Checkbox
            theme={theme}
            checked={ticked}
            label="Buy plums"
            testID="gallery-checkbox"
            onToggle={() => setTicked(!ticked)}
          />
          <Checkbox
            theme={theme}
            checked={!ticked}
            label="Bake the tart"
            onToggle={() => setTicked(!ticked)}
          />
        </View>
      </Section>
      <Section theme={theme} title="Settings switch">
        <View style={styles.row}>
          <SettingsSwitch
            value={on}
            onValueChange={setOn}
            accessibilityLabel="Reminders"
            theme={theme}
            testID="gallery-switch"
          />
          <SettingsSwitch
            value={on}
            onValueChange={setOn}
            accessibilityLabel="Accent"
            theme={theme}
            accent
          />
          <SettingsSwitch
            value
            onValueChange={setOn}
            accessibilityLabel="Unsettled"
            theme={theme}
            indeterminate
          />
          <SettingsSwitch
            value
            onValueChange={setOn}
            accessibilityLabel="Locked on"
            theme={theme}
            disabled
          />
          <SettingsSwitch
            value={false}
            onValueChange={setOn}
            accessibilityLabel="Locked off"
            theme={theme}
            disabled
          />
        </View>
      </Section>
      <Section theme={theme} title="Segmented control">
        <Segmented
          theme={theme}
          items={[{ label: 'Day' }, { label: 'Week' }, { label: 'Month' }]}
          active={segment}
          onChange={setSegment}
        />
        <Segmented
          theme={theme}
          items={[
            { name: 'Calendar', glyph: CalendarIcon },
            { label: 'Map', glyph: MapIcon },
          ]}
          active={segment}
          onChange={setSegment}
        />
      </Section>
      <Section theme={theme} title="Search field">
        <SearchField theme={theme} value={words} onChangeText={setWords} testID="gallery-search" />
        <SearchField
          theme={theme}
          value="Plum tart"
          onChangeText={setWords}
          label="Search recipes"
        />
      </Section>
      <Section theme={theme} title="Text button">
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
