import { NotesKindIcon, PlacesKindIcon } from '@fendles/design/glyphs/icons'
import { pigments } from '@fendles/design/pigments'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { DenseRowTwoLine } from '@fendles/design/rows/DenseRowTwoLine'
import { TITLE_X } from '@fendles/design/rows/denseRowLayout'
import { useResolvedTheme } from '@fendles/design/theme/useResolvedTheme'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

export function DenseRowsPage({ theme, report }: GalleryPageProps) {
  return (
    <>
      <Section theme={theme} title="One line" fullWidth>
        <OneLineRows report={report} />
      </Section>
      <Section theme={theme} title="Two lines" fullWidth>
        <TwoLineRows report={report} />
      </Section>
    </>
  )
}

type Report = Pick<GalleryPageProps, 'report'>

function OneLineRows({ report }: Report) {
  const { text } = useResolvedTheme()
  const place = <PlacesKindIcon color={text.muted} size={16} />
  return (
    <>
      <DenseRow title="Plum tart" meta="2 days ago" onPress={() => report('row: Plum tart')} />
      <DenseRow title="About Fendles" chevron onPress={() => report('row: About')} />
      <DenseRow title="Garden plan" meta="Today" fendleColor={pigments.viridian.fill} />
      <DenseRow
        title="A title so long that it has to give way to what stands beside it"
        meta="Filed on Garden and 3 more"
        chevron
        onPress={() => report('row: long')}
      />
      <DenseRow
        title="Paper Café"
        secondLine="12 Mill Lane, open until six"
        meta="1.2 km"
        leading={place}
        separatorInsetLeft={TITLE_X.withSlot}
        onPress={() => report('row: Paper Café')}
        onLongPress={() => report('row held: Paper Café')}
      />
      <DenseRow
        title="Old shopping list"
        titleColor={text.secondary}
        strikethrough
        meta={[{ text: 'Monday' }, { text: ' · unfiled', color: text.secondary }]}
        metaPrefix={<NotesKindIcon color={text.muted} size={12} />}
      />
    </>
  )
}

function TwoLineRows({ report }: Report) {
  const { text } = useResolvedTheme()
  return (
    <>
      <DenseRowTwoLine
        title="Filed on Garden"
        detail="Tomato notes, 3 minutes ago"
        trailing={{ kind: 'undo', onPress: () => report('undo') }}
        onPress={() => report('row: Filed')}
      />
      <DenseRowTwoLine
        title="Moved to Recipes"
        detail="Plum tart, yesterday"
        trailing={{ kind: 'undone' }}
      />
      <DenseRowTwoLine
        title="A website with a name that is much too long for one line"
        detail="an.address.that.is.much.too.long.for.one.line.example.org/and/a/path"
        leading={<PlacesKindIcon color={text.muted} size={16} />}
        trailing={{ kind: 'custom', node: <NotesKindIcon color={text.muted} size={16} /> }}
        onPress={() => report('row: website')}
      />
    </>
  )
}
