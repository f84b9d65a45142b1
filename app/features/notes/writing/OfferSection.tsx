import { useClient } from '@fendles/app/base/library/useClient'
import type { KeepOffer } from '@fendles/client/reads/notes/keepOffers'
import type { NoteId } from '@fendles/core/ids/recordId'
import { sourceQuoteLabel } from '@fendles/core/links/sourceLabels'
import { AppText, Button } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { SelectionCircle } from '@fendles/design/selection/SelectionCircle'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, size, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { offerText } from '../additions/offerText'
import { useAddToNote } from '../additions/useAddToNote'
import { dismissOffer, markOffer } from './offerActions'
import {
  chosenBlocks,
  INITIAL_OFFER_ROWS,
  type OfferRow,
  offerAddLabel,
  offerRows,
} from './offerRows'
import { offerLine, type SourceNoun } from './sourceNoun'
import type { NoteOffer } from './useNoteOffer'

type Props = Pick<NoteOffer, 'source' | 'namedThings'> & {
  noteId: NoteId
  offer: KeepOffer
  noun: SourceNoun
  onDone(): void
}

/** Text from the note's source that the server suggests adding to the note. */
export function OfferSection({ noteId, offer, noun, source, namedThings, onDone }: Props) {
  const client = useClient()
  const addToNote = useAddToNote(noteId)
  const [leftOut, setLeftOut] = useState<readonly number[]>([])
  const [showsAll, setShowsAll] = useState(false)
  useEffect(() => {
    markOffer(client, { offerId: offer.id, mark: 'seen', via: 'sheet' })
  }, [client, offer.id])

  const rows = offerRows(offer.blocks, namedThings)
  const chosen = rows.map((row) => row.blockIndex).filter((index) => !leftOut.includes(index))
  const shownRows = showsAll ? rows : rows.slice(0, INITIAL_OFFER_ROWS)
  const more = rows.length - shownRows.length

  const toggle = (index: number) =>
    setLeftOut(
      leftOut.includes(index) ? leftOut.filter((other) => other !== index) : [...leftOut, index],
    )
  const add = () => {
    const blocks = chosenBlocks(offer.blocks, new Set(chosen))
    const from = source && { url: source.url, label: sourceQuoteLabel(source) }
    onDone()
    return addToNote(offerText(blocks, { namedThings, source: from }), { offerId: offer.id })
  }
  return (
    <View testID="keep-offer">
      <SectionLabel label={offerLine(noun)} allowWrap />
      {shownRows.map((row) => (
        <OfferedRow
          key={row.blockIndex}
          row={row}
          isChosen={chosen.includes(row.blockIndex)}
          onToggle={rows.length > 1 ? () => toggle(row.blockIndex) : null}
        />
      ))}
      {more > 0 && (
        <PlainPressable target="row" onPress={() => setShowsAll(true)} style={styles.row}>
          <AppText type="subhead">{`${more} more`}</AppText>
        </PlainPressable>
      )}
      <View style={styles.buttons}>
        {chosen.length > 0 && (
          <Button
            kind="secondary"
            label={offerAddLabel(chosen.length, rows.length)}
            onPress={add}
          />
        )}
        <Button kind="tertiary" label="Not now" onPress={() => dismissOffer(client, offer.id)} />
      </View>
    </View>
  )
}

type RowProps = {
  row: OfferRow
  isChosen: boolean
  onToggle: (() => void) | null
}

function OfferedRow({ row: { title, creator }, isChosen, onToggle }: RowProps) {
  const { secondary } = useTheme().color
  const words = (
    <View style={styles.text}>
      <AppText type="callout" numberOfLines={3}>
        {title}
      </AppText>
      {creator !== null && (
        <AppText type="footnote" color={secondary} numberOfLines={1}>
          {creator}
        </AppText>
      )}
    </View>
  )
  if (!onToggle) return <View style={styles.row}>{words}</View>
  return (
    <PlainPressable
      target="row"
      role="checkbox"
      aria-checked={isChosen}
      aria-label={title}
      onPress={onToggle}
      style={styles.row}
    >
      <SelectionCircle selected={isChosen} />
      {words}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: size.button,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s2,
  },
  text: { flex: 1 },
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s2,
  },
})
