import { chip } from '@fendles/design/chips/chipGeometry'
import { ChipOutlinedFillContext } from '@fendles/design/chips/chipOutlinedFill'
import { FilterChip } from '@fendles/design/chips/FilterChip'
import { KindChip } from '@fendles/design/chips/KindChip'
import { ScopeChip } from '@fendles/design/chips/ScopeChip'
import { SortControl } from '@fendles/design/chips/SortControl'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { PrimaryButton } from '@fendles/design/controls/PrimaryButton'
import { EmptyStateBlock } from '@fendles/design/lists/EmptyStateBlock'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

export function BandPage({ report }: GalleryPageProps) {
  const { color } = useTheme()
  return (
    <>
      <Section title="Kind chips">
        <View style={styles.band}>
          <KindChipSample />
          <KindChip label="Recipes" kind="recipe" active onPress={() => report('recipes')} />
        </View>
      </Section>
      <Section title="Fendle doors">
        <FendleDoors report={report} />
      </Section>
      <Section title="Filter and sort">
        <View style={styles.band}>
          <FilterChip onPress={() => report('filter')} appliedCount={0} />
          <FilterChip onPress={() => report('filter')} appliedCount={2} />
          <SortControl label="Newest" isDefault onPress={() => report('sort')} />
          <SortControl label="Title" isDefault={false} onPress={() => report('sort')} />
        </View>
        <View style={styles.band}>
          <ChipOutlinedFillContext value={color.sheet}>
            <FilterChip onPress={() => report('filter over a map')} appliedCount={0} />
          </ChipOutlinedFillContext>
          <View style={styles.cramped}>
            <SortControl label="Recently opened" isDefault onPress={() => report('sort')} />
          </View>
        </View>
      </Section>
      <Section title="A list emptied by its fendle" fullWidth>
        <EmptyStateBlock
          kindLabel="places"
          filters={[{ dimension: 'fendle', path: ['Home', 'Garden'] }]}
          onClearFilters={() => report('clear filters')}
        />
      </Section>
      <Section title="A list emptied by several filters" fullWidth>
        <EmptyStateBlock
          kindLabel="places"
          filters={[
            { dimension: 'fendle', path: ['Home', 'Garden'] },
            { dimension: 'state', label: 'Open' },
          ]}
          onClearFilters={() => report('clear filters')}
        />
      </Section>
      <Section title="Primary button">
        <PrimaryButton label="Go to Home" onPress={() => report('home')} />
        <PrimaryButton label="Import" disabled onPress={() => report('import')} />
      </Section>
    </>
  )
}

type Report = Pick<GalleryPageProps, 'report'>

function KindChipSample() {
  const [active, setActive] = useState(false)
  return <KindChip label="Books" kind="book" active={active} onPress={() => setActive(!active)} />
}

function FendleDoors({ report }: Report) {
  const open = () => report('fendle picker')
  const clear = () => report('clear fendle')
  const applied = { onPress: open, onClear: clear, state: 'active' } as const
  return (
    <View style={styles.band}>
      <ScopeChip state="inactive" onPress={open} />
      <ScopeChip
        {...applied}
        leafName="Garden"
        pigment={pigmentOfStoredColour('viridian')}
        includedSubFendles={3}
      />
      <ScopeChip {...applied} leafName="Letters" pigment={null} includedSubFendles={0} />
      <ScopeChip
        {...applied}
        leafName="A fendle with a long name"
        pigment={pigmentOfStoredColour('ochre')}
        includedSubFendles={12}
        maxWidth={140}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  band: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: chip.gap },
  cramped: { width: 90 },
})
