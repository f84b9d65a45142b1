import { useMoment } from '@fendles/app/base/dates/useMoment'
import { useClient } from '@fendles/app/base/library/useClient'
import { shareLinkOrTell } from '@fendles/app/base/links/linkMenu'
import { canShare } from '@fendles/app/base/platform/shareLink'
import { DocumentActionRow } from '@fendles/app/parts/documents/DocumentActionRow'
import { DocumentFootnote } from '@fendles/app/parts/documents/DocumentFootnote'
import { DocumentMetaLine, DocumentTitle } from '@fendles/app/parts/documents/DocumentHead'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { FactTiles } from '@fendles/app/parts/documents/FactTiles'
import { StateRow } from '@fendles/app/parts/documents/StateRow'
import { LivesInBand } from '@fendles/app/parts/things/LivesInBand'
import { OtherNotesBand } from '@fendles/app/parts/things/OtherNotesBand'
import { PersonalBand } from '@fendles/app/parts/things/PersonalBand'
import { SiteMark } from '@fendles/app/parts/things/SiteMark'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { thingBase } from '@fendles/app/parts/things/thingBase'
import { markThing } from '@fendles/app/parts/things/thingChanges'
import { useOpenThingUrl } from '@fendles/app/parts/things/useOpenThingUrl'
import { AppText } from '@fendles/design'
import { OpenLinkIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { ThingPageProps } from '../thingPageProps'
import { podcastModel } from './podcastModel'

const MARK_SIDE = 28

export function PodcastPage({ page }: ThingPageProps) {
  const client = useClient()
  const moment = useMoment()
  const openThingUrl = useOpenThingUrl(page.thing)
  const { thingId, name } = page.thing
  const base = thingBase(page, moment)
  const { show, facts, state, since, isListened, link } = podcastModel(page, moment)
  const more = facts.overflow.join(' · ')
  const listen = link && {
    label: 'Listen',
    glyph: OpenLinkIcon,
    onPress: () => void openThingUrl(link),
    testID: 'podcast-open',
  }
  const share = link &&
    canShare && { label: 'Share', glyph: ShareIcon, onPress: () => void shareLinkOrTell(link) }
  const mark = () => void markThing(client, { thingId, state: 'listened' })
  return (
    <ThingDocument page={page}>
      {show && (
        <View style={[documentStyles.margins, styles.show]}>
          <SiteMark iconUrl={null} name={show} kind="podcast" side={MARK_SIDE} />
          <AppText type="subhead" numberOfLines={2} style={styles.name}>
            {show}
          </AppText>
        </View>
      )}
      <DocumentTitle title={name} />
      {more && <DocumentMetaLine text={more} />}
      <View style={[documentStyles.margins, styles.facts]}>
        <FactTiles kind="podcast" tiles={facts.tiles} />
      </View>
      <StateRow
        kind="podcast"
        title={state}
        qualifier={since}
        pill={isListened ? null : { label: 'Mark listened', onPress: mark, testID: 'listened' }}
      />
      <DocumentActionRow actions={[listen, share].filter((action) => !!action)} />
      <PersonalBand page={page} base={base} />
      <LivesInBand page={page} />
      <OtherNotesBand page={page} base={base} />
      {base.savedLine && <DocumentFootnote text={base.savedLine} />}
    </ThingDocument>
  )
}

const styles = StyleSheet.create({
  show: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  name: { flex: 1 },
  facts: { marginTop: space.s2 },
})
