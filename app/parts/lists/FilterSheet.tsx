import { AppText, SheetShell } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { grid } from '@fendles/design/grid'
import { MAX_ROWS_WITHOUT_SEARCH } from '@fendles/design/pickers/pickerSearch'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { footerButtonState } from '@fendles/design/sheets/footerStates'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { Fragment, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FendleSection } from './FendleSection'
import type { FilterSection } from './filterSections'
import { OptionsSection } from './OptionsSection'
import type { SectionProps } from './sectionProps'
import { TermsSection } from './TermsSection'
import { ValueRows } from './ValueRows'

type FiltersProps = {
  onClose(): void
  /** With a single section, the sheet becomes a picker: long lists are shown as searchable rows. */
  sections: readonly FilterSection[]
  noun: string
  /** Null while counting. */
  resultCount: number | null
  onToggle(field: string, value: string): void
  /** Undefined if no filters are active. */
  onReset?(): void
}

export function FilterSheet({ visible, ...filters }: FiltersProps & { visible: boolean }) {
  const sections = useLastValueWhileClosing(visible, filters.sections)
  const resultCount = useLastValueWhileClosing(visible, filters.resultCount)
  return (
    <AppSheet visible={visible} onClose={filters.onClose} hideHandle>
      <Filters {...filters} sections={sections} resultCount={resultCount} />
    </AppSheet>
  )
}

function Filters({ sections, resultCount, noun, onToggle, onReset, onClose }: FiltersProps) {
  const [query, setQuery] = useState('')
  const [first, ...others] = sections
  const picker = others.length === 0 && first && isLong(first) ? first : null
  const buttons =
    resultCount === null
      ? []
      : [{ ...footerButtonState(resultCount), onPress: onClose, testID: 'filter-show' }]
  return (
    <SheetShell
      title={others.length === 0 && first ? first.label : 'Filter'}
      onClose={onClose}
      headerAction={onReset && { label: 'Reset', onPress: onReset }}
      pinned={
        picker && (
          <View style={styles.search}>
            <SearchField
              value={query}
              onChangeText={setQuery}
              placeholder={`Find a ${picker.label.toLowerCase()}`}
              label={`Find a ${picker.label.toLowerCase()}`}
            />
          </View>
        )
      }
      buttons={buttons}
      testID="filter-sheet"
    >
      {resultCount === null && <Counting />}
      {resultCount !== null && sections.length === 0 && <NothingToFilterBy />}
      {sections.map((section, index) => (
        <Fragment key={section.id}>
          {index > 0 && <SheetSectionRule />}
          <Section
            section={section}
            isAlone={others.length === 0}
            query={query}
            noun={noun}
            onToggle={(value) => onToggle(section.id, value)}
          />
        </Fragment>
      ))}
    </SheetShell>
  )
}

function Counting() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={6} />
}

/** Shown if no filter would shorten the list, for example because it has only one item. */
function NothingToFilterBy() {
  const { secondary } = useTheme().color
  return (
    <AppText type="callout" color={secondary} style={styles.nothing}>
      Nothing here to filter by.
    </AppText>
  )
}

function isLong(section: FilterSection): boolean {
  if (section.kind === 'options') return section.options.length > MAX_ROWS_WITHOUT_SEARCH
  return section.kind === 'fendles' && countNodes(section.roots) > MAX_ROWS_WITHOUT_SEARCH
}

type Node = { children?: readonly Node[] }

function countNodes(nodes: readonly Node[]): number {
  return nodes.reduce((sum, { children = [] }) => sum + 1 + countNodes(children), 0)
}

function Section({ section, ...props }: SectionProps) {
  switch (section.kind) {
    case 'fendles':
      return <FendleSection section={section} {...props} />
    case 'words':
      return <TermsSection section={section} {...props} />
    case 'options':
      return props.isAlone && isLong(section) ? (
        <ValueRows section={section} {...props} />
      ) : (
        <OptionsSection section={section} {...props} />
      )
  }
}

const styles = StyleSheet.create({
  nothing: { marginHorizontal: grid.margin, marginVertical: space.s3 },
  search: { marginTop: space.s2, marginHorizontal: grid.margin },
})
