import type { ShareTarget } from '@fendles/core/wire/sharing'
import { AppText, Row } from '@fendles/design'
import { CopyIcon, ShareIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet } from 'react-native'
import { copyText } from '../../base/frame/copyText'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { canShare, shareLink } from '../../base/platform/shareLink'
import { linkOf } from './linkOf'

export function SharedLink({ target }: { target: ShareTarget }) {
  const { secondary } = useTheme().color
  const link = linkOf(target)
  return (
    <>
      <SectionLabel label="Tell them" allowWrap />
      <AppText type="footnote" color={secondary} style={styles.line}>
        Fendles doesn’t send an email. They’ll see your invitation on Home in their app. A link
        takes them there too. It only works for people you’ve invited.
      </AppText>
      {link && (
        <Row
          lead={<CopyIcon color={secondary} size={icon.row} />}
          title="Copy link"
          last={!canShare}
          onPress={() => copyText(link, { did: 'Link copied', object: 'that link' })}
        />
      )}
      {link && canShare && (
        <Row
          lead={<ShareIcon color={secondary} size={icon.row} />}
          title="Send link"
          last
          onPress={() => succeedsOrShowsError(shareLink(link), 'Couldn’t share that link')}
        />
      )}
    </>
  )
}

const styles = StyleSheet.create({ line: { marginHorizontal: layout.gutter } })
