import { idFrom } from '@fendles/core/ids/recordId'
import { Button } from '@fendles/design'
import { stationPigment } from '@fendles/design/colour/fendleColour'
import { FendleFilterPicker } from '@fendles/design/pickers/FendleFilterPicker'
import type { PickerNode, PickerRoot } from '@fendles/design/pickers/fendleFilterRows'
import { SortRow } from '@fendles/design/pickers/SortRow'
import { useState } from 'react'
import { View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

const TREE: Record<string, string[]> = {
  Home: ['Garden', 'Repairs', 'Letters to the landlord and the neighbours'],
  Travel: ['Lisbon', 'Hamburg', 'Someday'],
  Cooking: ['Bread', 'Weeknights'],
  Work: ['Reading', 'Meetings'],
}
const STATIONS = ['moss', 'azure', 'vermillion'] as const

export function PickersPage({ report }: GalleryPageProps) {
  const [isOpen, setIsOpen] = useState(false)
  const [picked, setPicked] = useState<string | null>('Lisbon')
  const pick = (id: string | null) => {
    setPicked(id)
    report(`fendle: ${id ?? 'all'}`)
  }

  const node = (name: string): PickerNode => ({
    id: idFrom(name),
    name,
    count: name.length % 5,
    selected: name === picked,
    children: TREE[name]?.map(node),
  })
  const roots: PickerRoot[] = Object.keys(TREE).map((name, index) => {
    const station = STATIONS[index]
    return { ...node(name), pigment: station ? stationPigment(station) : null }
  })
  return (
    <>
      <Section title="Fendle picker">
        <Button kind="secondary" label={picked ?? 'All fendles'} onPress={() => setIsOpen(true)} />
        <FendleFilterPicker
          visible={isOpen}
          onClose={() => setIsOpen(false)}
          roots={roots}
          noun="note"
          isAllSelected={picked === null}
          onPick={pick}
        />
      </Section>
      <Section title="Sort rows" fullWidth>
        <SortRows />
      </Section>
    </>
  )
}

function SortRows() {
  const [chosen, setChosen] = useState('Name')
  const options = ['Name', 'Recently added', 'Distance']
  return (
    <View role="radiogroup" aria-label="Sort">
      {options.map((option, index) => (
        <SortRow
          key={option}
          label={option}
          selected={option === chosen}
          isLast={index === options.length - 1}
          onPress={() => setChosen(option)}
        >
          {option === 'Distance' && (
            <Button kind="secondary" label="Nearest first" onPress={() => {}} />
          )}
        </SortRow>
      ))}
    </View>
  )
}
