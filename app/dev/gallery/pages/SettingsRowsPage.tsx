import { SettingsGlyph } from '@fendles/app/parts/settings/rows/SettingsGlyph'
import { SettingsJobRow } from '@fendles/app/parts/settings/rows/SettingsJobRow'
import { SettingsRadioRow } from '@fendles/app/parts/settings/rows/SettingsRadioRow'
import { SettingsToggleRow } from '@fendles/app/parts/settings/rows/SettingsToggleRow'
import { ListGroup, Row } from '@fendles/design'
import { BackgroundIcon } from '@fendles/design/glyphs/icons'
import { useState } from 'react'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

export function SettingsRowsPage({ report }: GalleryPageProps) {
  const [isOn, setOn] = useState(true)
  const [choice, setChoice] = useState('Propose')
  const toggle = { value: isOn, onValueChange: setOn, last: false }
  return (
    <>
      <Section title="Links and facts">
        <ListGroup>
          <Row
            lead={<SettingsGlyph glyph={BackgroundIcon} pigment="plum" />}
            title="Background"
            trailing="Dusk"
            chevron
            onPress={() => report('door')}
          />
          <Row title="Version" trailing="1.0" last />
        </ListGroup>
      </Section>
      <Section title="Switches">
        <ListGroup>
          <SettingsToggleRow title="Reminders" detail="At eight in the morning" {...toggle} />
          <SettingsToggleRow title="Merge notes" warning="This can’t be undone." {...toggle} />
          <SettingsToggleRow title="Calendar" statusNote="Asking your phone…" {...toggle} />
          <SettingsToggleRow title="Needs AI" detail="AI is off" {...toggle} disabled last />
        </ListGroup>
      </Section>
      <Section title="Jobs">
        <ListGroup>
          <SettingsJobRow
            title="Export everything"
            detail="A zip with your notes"
            action={{ kind: 'rest', label: 'Export', onPress: () => report('job') }}
            last={false}
          />
          <SettingsJobRow
            title="Export everything"
            action={{ kind: 'working', label: 'Exporting…' }}
            last
          />
        </ListGroup>
      </Section>
      <Section title="One of several">
        <ListGroup>
          {['Propose', 'Do it'].map((title) => (
            <SettingsRadioRow
              key={title}
              title={title}
              detail="What the Librarian does"
              selected={title === choice}
              last={title === 'Do it'}
              onPress={() => setChoice(title)}
            />
          ))}
        </ListGroup>
      </Section>
    </>
  )
}
