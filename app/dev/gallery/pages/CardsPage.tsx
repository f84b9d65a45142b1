import { ListGroup, Row, V2Text } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { NoteCard } from '@fendles/design/cards/NoteCard'
import { FendleTile } from '@fendles/design/fendles/FendleTile'
import { SubFendleTile } from '@fendles/design/fendles/SubFendleTile'
import { SwatchRow } from '@fendles/design/fendles/SwatchRow'
import { CalendarIcon, CheckIcon, NotesKindIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { onPigment, PIGMENTS, type PigmentName, pigments } from '@fendles/design/pigments'
import { kindMark } from '@fendles/design/theme/designTheme'
import { icon, layout } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

const covers = PIGMENTS.slice(4, 9).map(
  (name) =>
    `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" width="44" height="66"><rect width="44" height="66" fill="${pigments[name].mark}"/></svg>`)}`,
)

export function CardsPage({ theme, report }: GalleryPageProps) {
  const [pigment, setPigment] = useState<PigmentName>('viridian')
  const { color } = theme
  const say = (what: string) => () => report(what)
  return (
    <>
      <Section theme={theme} title="Card">
        <Card theme={theme}>
          <V2Text style="body" color={color.ink}>
            A plain card
          </V2Text>
        </Card>
        <Card theme={theme} pigment={pigment} label="A pigment card" onPress={say('card')}>
          <V2Text style="body" color={onPigment.title}>
            A pigment card that can be pressed
          </V2Text>
        </Card>
      </Section>
      <Section theme={theme} title="List group">
        <ListGroup theme={theme}>
          <Row
            theme={theme}
            title="Day"
            lead={<CalendarIcon color={color.secondary} size={icon.row} />}
            trailing="Tomorrow, 9:00"
            chevron
            onPress={say('row: day')}
          />
          <Row
            theme={theme}
            title="Repeat"
            fact="Next on Monday, 9 March"
            lead={<SearchIcon color={color.secondary} size={icon.row} />}
            trailing="Every week"
            chevron
            onPress={say('row: repeat')}
          />
          <Row
            theme={theme}
            title="Plums from the garden, and what to do with all of them"
            titleStyle="name"
            lead={<NotesKindIcon color={kindMark(theme, 'note')} size={icon.row} />}
            chevron
            onPress={say('row: note')}
          />
          <Row theme={theme} title="Only informs" titleColor={color.tertiary} trailing="3" last />
        </ListGroup>
        <ListGroup theme={theme}>
          <View role="radiogroup" aria-label="Remind">
            <Row
              theme={theme}
              title="On the morning"
              radio
              selected
              onPress={say('radio: morning')}
              trailingSlot={<CheckIcon color={color.accent} size={icon.row} />}
            />
            <Row theme={theme} title="Never" radio onPress={say('radio: never')} />
          </View>
          <Row
            theme={theme}
            title="Delete"
            titleColor={color.danger}
            dense
            last
            onPress={say('row: delete')}
          />
        </ListGroup>
      </Section>
      <Section theme={theme} title="Note card">
        <NoteCard
          theme={theme}
          title="Films for the long train ride"
          preview="Mostly the ones that Ana talked about, and one for the way back."
          items={[
            { kind: 'film', count: 5 },
            { kind: 'todo', count: 1 },
          ]}
          covers={covers}
          onPress={say('note card')}
        />
        <NoteCard theme={theme} title="A photo note" preview="From the market." photo={covers[0]} />
      </Section>
      <Section theme={theme} title="Fendle tiles">
        <View style={styles.tiles}>
          <FendleTile
            theme={theme}
            name="Recipes for a winter"
            count={12}
            pigment={pigment}
            covers={covers}
            onPress={say('tile: press')}
            onLongPress={say('tile: hold')}
            testID="gallery-tile"
          />
          <FendleTile
            theme={theme}
            name="A very long name of a fendle"
            count="3 notes"
            pigment="fern"
          />
        </View>
        <View style={styles.tiles}>
          <SubFendleTile theme={theme} name="Cakes" pigment={pigment} count={4} />
          <SubFendleTile theme={theme} name="Soups and stews for winter" pigment={pigment} />
        </View>
      </Section>
      <Section theme={theme} title="Fendle colour">
        <SwatchRow theme={theme} options={PIGMENTS} selected={pigment} onChoose={setPigment} />
      </Section>
    </>
  )
}

const styles = StyleSheet.create({
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: layout.gridGap },
})
