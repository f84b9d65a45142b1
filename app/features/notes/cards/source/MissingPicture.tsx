import { openLink } from '@fendles/app/base/links/openLink'
import { AppText } from '@fendles/design'
import { ImageSourceIcon, OpenLinkIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

type Props = {
  /** The picture's address on its site, where the person can still see it. */
  link: string | null
  site: string
}

export function MissingPicture({ link, site }: Props) {
  const { secondary, wellDeep } = useTheme().color
  const wording = link === null ? 'This picture couldn’t be loaded' : `See this picture on ${site}`
  return (
    <PlainPressable
      target="row"
      role={link === null ? 'none' : 'link'}
      onPress={link === null ? undefined : () => void openLink(link)}
      disabled={link === null}
      style={[styles.box, { backgroundColor: wellDeep }]}
    >
      <ImageSourceIcon color={secondary} size={icon.row} />
      <AppText type="footnote" color={secondary} style={styles.text}>
        {wording}
      </AppText>
      {link !== null && <OpenLinkIcon color={secondary} size={icon.mark} />}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  box: {
    minHeight: size.thumb,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    padding: space.s4,
    borderRadius: radius.md,
  },
  text: { flex: 1 },
})
