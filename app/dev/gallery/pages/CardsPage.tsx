import { AppText, ListGroup, Row } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { SwatchRow } from '@fendles/design/fendles/SwatchRow'
import { CalendarIcon, CheckIcon, NotesKindIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { PIGMENTS, type PigmentName } from '@fendles/design/pigments'
import { kindMark } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'
import { useState } from 'react'
import { View } from 'react-native'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

export function CardsPage({ report }: GalleryPageProps) {
  const theme = useTheme()
  const [pigment, setPigment] = useState<PigmentName>('viridian')
  const { color } = theme
  const say = (what: string) => () => report(what)
  return (
    <>
      <Section title="Card">
        <Card>
          <AppText type="body">A plain card</AppText>
        </Card>
        <Card label="A card" onPress={say('card')}>
          <AppText type="body">A card that can be pressed</AppText>
        </Card>
      </Section>
      <Section title="List group">
        <ListGroup>
          <Row
            title="Day"
            lead={<CalendarIcon color={color.secondary} size={icon.row} />}
            trailing="Tomorrow, 9:00"
            chevron
            onPress={say('row: day')}
          />
          <Row
            title="Repeat"
            fact="Next on Monday, 9 March"
            lead={<SearchIcon color={color.secondary} size={icon.row} />}
            trailing="Every week"
            chevron
            onPress={say('row: repeat')}
          />
          <Row
            title="Plums from the garden, and what to do with all of them"
            titleStyle="name"
            lead={<NotesKindIcon color={kindMark(theme, 'note')} size={icon.row} />}
            chevron
            onPress={say('row: note')}
          />
          <Row title="Only informs" titleColor={color.tertiary} trailing="3" last />
        </ListGroup>
        <ListGroup>
          <View role="radiogroup" aria-label="Remind">
            <Row
              title="On the morning"
              radio
              selected
              onPress={say('radio: morning')}
              trailingSlot={<CheckIcon color={color.accent} size={icon.row} />}
            />
            <Row title="Never" radio onPress={say('radio: never')} />
          </View>
          <Row title="Delete" titleColor={color.danger} dense last onPress={say('row: delete')} />
        </ListGroup>
      </Section>
      <Section title="Fendle colour">
        <SwatchRow options={PIGMENTS} selected={pigment} onChoose={setPigment} />
      </Section>
    </>
  )
}
