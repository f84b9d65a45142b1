import { toggled } from '@fendles/core/values/toggled'
import { FendleFilterRow } from '@fendles/design/pickers/FendleFilterRow'
import {
  expandWhere,
  fendleFilterRows,
  type PickerNode,
} from '@fendles/design/pickers/fendleFilterRows'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useState } from 'react'
import { View } from 'react-native'
import { NoMatch } from './NoMatch'
import type { SectionProps } from './sectionProps'

/** A single letter could match thousands of fendles. */
const MAX_MATCHES = 60

export function FendleSection({
  section,
  isAlone,
  query,
  noun,
  onToggle,
}: SectionProps<'fendles'>) {
  const { roots, label } = section
  const [opened, setOpened] = useState(() => new Set(roots.flatMap(ancestorsOfSelected)))
  const toggleOpen = (id: string) => setOpened(toggled(opened, id))
  const matches = fendleFilterRows(
    expandWhere(roots, (id) => opened.has(id)),
    query,
  )
  const rows = query.trim() ? matches.slice(0, MAX_MATCHES) : matches
  return (
    <View role="group" aria-label={label}>
      {!isAlone && <SectionLabel label={label} />}
      {rows.map((row) => (
        <FendleFilterRow
          key={row.id}
          row={row}
          many
          noun={noun}
          onPress={() => onToggle(row.id)}
          onToggle={() => toggleOpen(row.id)}
          testID={`filter-fendle-${row.id}`}
        />
      ))}
      {rows.length === 0 && <NoMatch label={label} query={query} />}
    </View>
  )
}

function ancestorsOfSelected({ id, children = [] }: PickerNode): string[] {
  const below = children.flatMap(ancestorsOfSelected)
  return below.length > 0 || children.some(({ selected }) => selected) ? [id, ...below] : []
}
