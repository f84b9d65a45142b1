import { AppText, SheetShell } from '@fendles/design'
import { SortIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { SortRow } from '@fendles/design/pickers/SortRow'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import type { ListField, ListRow, ListSort, ListTable, ListView } from './listTable'

type Props<Row extends ListRow> = {
  visible: boolean
  onClose(): void
  table: ListTable<Row>
  view: ListView
  onChange(change: Partial<ListView>): void
}

export function SortSheet<Row extends ListRow>(props: Props<Row>) {
  const { visible, onClose, table, view, onChange } = props
  const sorts = table.fields.filter(({ sort }) => sort)
  const groups = table.fields.filter(({ id }) => table.groups.includes(id))
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Sort by" onClose={onClose} testID="sort-sheet">
        <View role="radiogroup" aria-label="Sort by">
          {sorts.map((field) => (
            <SortChoice
              key={field.id}
              field={field}
              chosen={view.sort}
              isLast={field === sorts.at(-1)}
              onChoose={(sort) => onChange({ sort })}
            />
          ))}
        </View>
        {groups.length > 0 && (
          <>
            <SheetSectionRule />
            <SectionLabel label="Group by" />
            <View role="radiogroup" aria-label="Group by">
              {[null, ...groups].map((field) => (
                <SortRow
                  key={field?.id ?? 'none'}
                  label={field?.label ?? 'None'}
                  selected={view.group === (field?.id ?? null)}
                  isLast={field === groups.at(-1)}
                  onPress={() => onChange({ group: field?.id ?? null })}
                />
              ))}
            </View>
          </>
        )}
      </SheetShell>
    </AppSheet>
  )
}

type ChoiceProps<Row> = {
  field: ListField<Row>
  chosen: ListSort
  isLast: boolean
  onChoose(sort: ListSort): void
}

function SortChoice<Row>({ field, chosen, isLast, onChoose }: ChoiceProps<Row>) {
  const selected = chosen.by === field.id
  const { reversed } = chosen
  return (
    <SortRow
      label={field.sort ?? field.label}
      selected={selected}
      isLast={isLast}
      onPress={() => onChoose({ by: field.id, reversed: selected && reversed })}
    >
      {selected && (
        <Direction
          label={directionWording(field, reversed)}
          onPress={() => onChoose({ by: field.id, reversed: !reversed })}
        />
      )}
    </SortRow>
  )
}

function directionWording<Row>(field: ListField<Row>, reversed: boolean): string {
  const { kind } = field
  if (kind === 'number') {
    return (field.largestFirst ?? false) === reversed ? 'Smallest first' : 'Largest first'
  }
  if (kind === 'time') return reversed ? 'Oldest first' : 'Newest first'
  if (kind === 'day') return reversed ? 'Latest first' : 'Soonest first'
  return reversed ? 'Z to A' : 'A to Z'
}

function Direction({ label, onPress }: { label: string; onPress(): void }) {
  const { secondary } = useTheme().color
  return (
    <PlainPressable
      target="glyph"
      aria-label={`${label}. Reverse the order`}
      onPress={onPress}
      testID="sort-direction"
      style={styles.direction}
    >
      <AppText type="footnote" color={secondary}>
        {label}
      </AppText>
      <SortIcon color={secondary} size={12} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  direction: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
})
