import type { ThingOnPage } from '@fendles/client/reads/thingPage'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openNote } from '../../base/frame/navigation/openNote'
import { DocumentBand } from '../documents/DocumentBand'
import { DocumentQuote } from '../documents/DocumentQuote'
import { LinkRow } from '../documents/LinkRow'
import { fendlePigment } from '../fendles/fendlePigment'
import { useFendleTree } from '../fendles/fendleReads'
import type { ThingBase } from './thingBase'

type Props = { page: ThingOnPage; base: Pick<ThingBase, 'quoteLabel' | 'quote' | 'origin'> }

/** Shows the note that a thing was saved with. */
export function PersonalBand({ page: { fendles }, base: { quoteLabel, quote, origin } }: Props) {
  const theme = useTheme()
  const { data: tree } = useFendleTree()
  if (quote === null && origin === null) return null
  const [fendle] = fendles
  const pigment = fendle ? fendlePigment(tree, fendle.fendleId) : null
  return (
    <DocumentBand label={quoteLabel ?? 'Why saved'} testID="personal-band">
      {quote !== null && <DocumentQuote text={quote} />}
      {origin && (
        <LinkRow
          title={origin.title}
          meta={origin.meta}
          onPress={() => openNote(origin.noteId)}
          testID="saving-note"
        />
      )}
      {pigment && (
        <View style={[styles.rule, { backgroundColor: fendleMark(theme, pigment.fill) }]} />
      )}
    </DocumentBand>
  )
}

const styles = StyleSheet.create({
  rule: {
    position: 'absolute',
    left: 0,
    top: space.s2,
    bottom: space.s1,
    width: 3,
    borderRadius: radius.pill,
  },
})
