import { openLink } from '@fendles/app/base/links/openLink'
import { addressRanges } from '@fendles/core/links/addressesInText'
import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { Fragment, useState } from 'react'
import { StyleSheet } from 'react-native'
import { sourceTitle } from './sourceWording'

const FOLDED_LENGTH = 240

/** The text of a post or the description of a page. */
export function SourceCaption({ source }: { source: NoteSource }) {
  const { secondary } = useTheme().color
  const [isOpen, setOpen] = useState(false)
  const caption = source.caption?.trim() ?? ''
  if (caption === '' || caption === sourceTitle(source)) return null
  const folded = clipTitle(caption, FOLDED_LENGTH)
  const isLong = folded !== caption
  return (
    <PlainPressable
      target={isLong ? 'row' : 'still'}
      role={isLong ? 'button' : 'none'}
      aria-expanded={isLong ? isOpen : undefined}
      onPress={isLong ? () => setOpen(!isOpen) : undefined}
      style={styles.caption}
    >
      <AppText type="callout">
        <WithLinks text={isOpen ? caption : folded} />
        {isLong && !isOpen && <AppText color={secondary}> more</AppText>}
      </AppText>
    </PlainPressable>
  )
}

/** An address that was cut off doesn't become a link. */
function WithLinks({ text }: { text: string }) {
  const { accent } = useTheme().color
  const links = [...addressRanges(text)].filter(({ end }) => !text.startsWith('…', end))
  return (
    <>
      {links.map(({ start, end }, index) => {
        const address = text.slice(start, end)
        return (
          <Fragment key={start}>
            {text.slice(links[index - 1]?.end ?? 0, start)}
            <AppText role="link" color={accent} onPress={() => void openLink(address)}>
              {address}
            </AppText>
          </Fragment>
        )
      })}
      {text.slice(links.at(-1)?.end ?? 0)}
    </>
  )
}

const styles = StyleSheet.create({
  caption: { paddingHorizontal: layout.cardPadding, paddingVertical: space.s2 },
})
