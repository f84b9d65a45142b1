import { useMoment } from '@fendles/app/base/dates/useMoment'
import { shareLinkOrTell } from '@fendles/app/base/links/linkMenu'
import { canShare } from '@fendles/app/base/platform/shareLink'
import { DocumentActionRow } from '@fendles/app/parts/documents/DocumentActionRow'
import { DocumentFootnote } from '@fendles/app/parts/documents/DocumentFootnote'
import { DocumentMetaLine, DocumentTitle } from '@fendles/app/parts/documents/DocumentHead'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { AllNotesBand } from '@fendles/app/parts/things/AllNotesBand'
import { LivesInLane } from '@fendles/app/parts/things/LivesInLane'
import { SiteMark } from '@fendles/app/parts/things/SiteMark'
import { ThingDocument } from '@fendles/app/parts/things/ThingDocument'
import { UnavailableTag } from '@fendles/app/parts/things/UnavailableTag'
import { useOpenThingUrl } from '@fendles/app/parts/things/useOpenThingUrl'
import { AppText } from '@fendles/design'
import { OpenLinkIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { ThingPageProps } from '../thingPageProps'
import { useCheckPageExists } from '../useCheckPageExists'
import { WebsiteHero } from './WebsiteHero'
import { websiteModel } from './websiteModel'

const MARK_SIDE = 28

export function WebsitePage({ page }: ThingPageProps) {
  const site = websiteModel(page, useMoment())
  const openThingUrl = useOpenThingUrl(page.thing)
  useCheckPageExists(page.notes.find(({ sourceUrl }) => sourceUrl !== null)?.noteId)
  const { link, picture } = site
  const open = link && {
    label: 'Open',
    glyph: OpenLinkIcon,
    onPress: () => void openThingUrl(link),
    testID: 'website-open',
  }
  const share = link &&
    canShare && { label: 'Share', glyph: ShareIcon, onPress: () => void shareLinkOrTell(link) }
  return (
    <ThingDocument page={page}>
      {picture && <WebsiteHero key={picture.url} {...picture} />}
      <View style={documentStyles.margins}>
        <SiteMark iconUrl={site.iconUrl} name={site.name} kind="website" side={MARK_SIDE} />
      </View>
      <DocumentTitle title={site.name} />
      <Byline text={site.byline} isGone={site.isGone} />
      <DocumentActionRow actions={[open, share].filter((action) => !!action)} />
      {site.visited && <DocumentMetaLine text={site.visited} />}
      <LivesInLane page={page} />
      <AllNotesBand page={page} />
      {site.footer && <DocumentFootnote text={site.footer} />}
    </ThingDocument>
  )
}

function Byline({ text, isGone }: { text: string | null; isGone: boolean }) {
  const { secondary } = useTheme().color
  return (
    <View style={[documentStyles.margins, styles.byline]}>
      {isGone && <UnavailableTag />}
      {text && (
        <AppText type="footnote" color={secondary} numberOfLines={3} style={styles.text}>
          {text}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  byline: { flexDirection: 'row', alignItems: 'flex-start', gap: space.s2, marginTop: space.s1 },
  text: { flexShrink: 1 },
})
