import { notesOnCardsRead } from '@fendles/client/reads/notes/suggestions'
import { type ActDescription, describeAct } from '@fendles/core/librarian/describeAct'
import { listField } from '@fendles/core/librarian/payloadFields'
import { resolveDisplayTitle } from '@fendles/core/note-titles/displayTitle'
import { titleBeginsWith } from '@fendles/core/note-titles/titleRepeatsFirstSentence'
import { numberWording } from '@fendles/core/wording/count'
import { factLine } from '@fendles/core/wording/factLine'
import { AppText } from '@fendles/design'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { Moment } from '../../base/dates/useMoment'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { openNote } from '../../base/frame/navigation/openNote'
import { useRead } from '../../base/library/useRead'
import { useFendleMark } from '../../parts/fendles/useFendleMark'
import { useSeenBy } from '../../parts/librarian/useSeenBy'
import { type CatchUpCard, fendleIdOf, noteIdsOf } from './catchUpCards'

type Props = {
  card: CatchUpCard
  viewer: Moment
  onSeeCombined(): void
  onSeeNotes(): void
}

export function SingleCard({ card, viewer, onSeeCombined, onSeeNotes }: Props) {
  const { color } = useTheme()
  const { act, kind, origin } = card
  const description = describeAct(act, viewer)
  const { name, happens } = description
  const samples = listField(act.payload, 'sampleContents')
  const more = listField(act.payload, 'itemIds').length - samples.length
  return (
    <View style={styles.card}>
      <AppText type="blockTitle" numberOfLines={3}>
        {name}
      </AppText>
      {kind === 'filing' && <QuoteOrExcerpt card={card} title={name} />}
      {happens !== null && (
        <AppText type="callout" color={color.secondary}>
          {happens}
        </AppText>
      )}
      {samples.length > 0 && (
        <View style={styles.samples}>
          {samples.map((sample) => (
            <AppText key={sample} type="callout" color={color.secondary} numberOfLines={1}>
              {sample}
            </AppText>
          ))}
        </View>
      )}
      <View style={styles.foot}>
        <Destination act={act} description={description} />
        <View style={styles.links}>
          <OpenLink card={card} name={name} />
          {more > 0 && (
            <CardLink
              label={`See all ${numberWording(more + samples.length)}`}
              onPress={onSeeNotes}
            />
          )}
          {origin.from === 'merge' && <CardLink label="See combined" onPress={onSeeCombined} />}
        </View>
      </View>
    </View>
  )
}

/** Quotes the words in the note that support the suggestion. If there are none, shows the text after the title. */
function QuoteOrExcerpt({ card, title }: { card: CatchUpCard; title: string }) {
  const { secondary } = useTheme().color
  const { data } = useRead(notesOnCardsRead(noteIdsOf(card)))
  const [note] = data
  const { rationale } = card.act
  // The title above may already begin with the same words.
  const words =
    rationale && !titleBeginsWith(title, rationale)
      ? `“${rationale.trim()}”`
      : note && resolveDisplayTitle(note).secondary
  if (!words) return null
  return (
    <AppText type="callout" color={secondary} numberOfLines={3}>
      {words}
    </AppText>
  )
}

type DestinationProps = Pick<CatchUpCard, 'act'> & { description: ActDescription }

/** For example "Inbox → Garden · 3 notes", and who can see the fendle "Garden". */
function Destination({ act, description }: DestinationProps) {
  const { tertiary } = useTheme().color
  const seenBy = useSeenBy()(act)
  const [target] = act.facts.to
  const mark = useFendleMark()(target?.id)
  const { from, to, also } = description
  if (to === null && seenBy === null) return null
  return (
    <View style={styles.destination}>
      {to !== null && (
        <>
          <AppText type="subhead" color={tertiary}>
            {`${from ?? ''} →`.trim()}
          </AppText>
          <View style={styles.place}>
            {mark && <View style={[styles.square, { backgroundColor: mark }]} />}
            <AppText type="subhead" style={styles.path}>
              {factLine([to, also])}
            </AppText>
          </View>
        </>
      )}
      {seenBy && (
        <AppText type="subhead" color={tertiary}>
          {seenBy}
        </AppText>
      )}
    </View>
  )
}

function OpenLink({ card, name }: { card: CatchUpCard; name: string }) {
  const [noteId] = noteIdsOf(card)
  const fendleId = fendleIdOf(card)
  if (noteId) {
    return (
      <CardLink
        label="Open note"
        spokenLabel={`Open note: ${name}`}
        onPress={() => openNote(noteId)}
      />
    )
  }
  if (!fendleId) return null
  const open = () => openFendle(fendleId)
  return <CardLink label="Open fendle" spokenLabel={`Open fendle: ${name}`} onPress={open} />
}

function CardLink(props: { label: string; spokenLabel?: string; onPress(): void }) {
  const { accent } = useTheme().color
  return (
    <PlainPressable
      target="glyph"
      onPress={props.onPress}
      aria-label={props.spokenLabel}
      style={styles.link}
    >
      <AppText type="subhead" color={accent}>
        {props.label}
      </AppText>
      <CaretRightIcon color={accent} size={icon.caret} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  card: { flexGrow: 1, gap: space.s2 },
  samples: { gap: 2 },
  foot: { marginTop: 'auto', paddingTop: space.s3, gap: space.s3 },
  destination: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 6 },
  // Keeps the coloured square on the same line as the name.
  place: { flexDirection: 'row', alignItems: 'center', gap: 6, flexShrink: 1 },
  square: { width: 10, height: 10, borderRadius: 3 },
  path: { flexShrink: 1 },
  links: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s5, rowGap: space.s2 },
  link: { flexDirection: 'row', alignItems: 'center', gap: 2 },
})
