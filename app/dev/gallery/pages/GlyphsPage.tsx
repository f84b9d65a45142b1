import { AppText, Button, EmptyState } from '@fendles/design'
import { GlyphRow } from '@fendles/design/glyphs/GlyphRow'
import * as icons from '@fendles/design/glyphs/icons'
import { PIGMENTS, pigments } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

export function GlyphsPage({ report }: GalleryPageProps) {
  const { color } = useTheme()
  const columns = Math.round(4 / useFontScale())
  return (
    <>
      <Section title="Icon set">
        <View style={styles.icons}>
          {Object.entries(icons).map(([name, Icon]) => (
            <View key={name} style={[styles.icon, { width: `${100 / columns}%` }]}>
              <View style={styles.sizes}>
                <Icon color={color.ink} size={icon.tab} />
                <Icon color={color.ink} size={icon.mark} />
                <Icon color={color.ink} size={12} />
              </View>
              <AppText type="caption" color={color.tertiary} numberOfLines={1}>
                {name.replace(/(Kind|Source)?Icon$/, '')}
              </AppText>
            </View>
          ))}
        </View>
      </Section>
      <Section title="Tabs, open and closed">
        <View style={styles.sizes}>
          {[icons.HomeIcon, icons.FendlesIcon, icons.MapIcon, icons.CalendarIcon, icons.ChatIcon]
            .flatMap((Tab) => [false, true].map((active) => ({ Tab, active })))
            .map(({ Tab, active }, index) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
              <Tab key={index} color={color.ink} size={icon.tool} active={active} />
            ))}
        </View>
      </Section>
      <Section title="Glyph row">
        <GlyphRow
          items={[
            { kind: 'note', count: 12 },
            { kind: 'recipe', count: 3 },
            { kind: 'place', count: 1 },
            { kind: 'task', count: 0 },
            { kind: 'person' },
          ]}
        />
        <View style={[styles.block, { backgroundColor: pigments[PIGMENTS[0]].fill }]}>
          <GlyphRow
            onBlock
            items={[
              { kind: 'movie_tv', count: 4 },
              { kind: 'book', count: 21 },
              { kind: 'podcast' },
            ]}
          />
        </View>
      </Section>
      <Section title="Empty state">
        <EmptyState
          glyph={icons.TasksKindIcon}
          headline="This task is gone"
          line="It may have been deleted on another device."
          action={{ label: 'Back to tasks', onPress: () => report('empty state: back') }}
        />
        <EmptyState glyph={icons.CalendarIcon} headline="Nothing planned" />
      </Section>
      <Section title="Button">
        <View style={styles.sizes}>
          <Button kind="secondary" label="Add a date" onPress={() => report('button: secondary')} />
          <Button kind="tertiary" label="Try again" onPress={() => report('button: tertiary')} />
        </View>
      </Section>
    </>
  )
}

const styles = StyleSheet.create({
  icons: { flexDirection: 'row', flexWrap: 'wrap', rowGap: space.s4 },
  icon: { gap: space.s1, paddingRight: space.s2 },
  sizes: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  block: { padding: space.s4, borderRadius: radius.lg, alignSelf: 'flex-start' },
})
