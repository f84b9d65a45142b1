import { noteIdOfAddress } from '@fendles/core/links/noteLinks'
import type { Inline, LinkNode } from '@fendles/core/note-text/document'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import { followNoteLink } from '../../notes/followNoteLink'
import { linkKeys } from './linkKeys'

export function AnswerInline({ words }: { words: readonly Inline[] }) {
  return words.map((inline, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: two words may be the same.
    <InlineWords key={index} inline={inline} />
  ))
}

function InlineWords({ inline }: { inline: Inline }) {
  const { well } = useTheme().color
  switch (inline.type) {
    case 'text':
      return inline.text
    case 'break':
      return '\n'
    case 'image':
      return inline.alt
    case 'code':
      return <AppText style={[styles.code, { backgroundColor: well }]}>{inline.text}</AppText>
    case 'link':
      return <AnswerLink link={inline} />
    default:
      return (
        <AppText style={styles[inline.type]}>
          <AnswerInline words={inline.children} />
        </AppText>
      )
  }
}

function AnswerLink({ link: { href, children } }: { link: LinkNode }) {
  const { accent, accentSoft } = useTheme().color
  // Answers cite notes with numbered links.
  const [first] = children
  const number = first?.type === 'text' && /^\d+$/.test(first.text) ? first.text : null
  const isSource = number !== null && noteIdOfAddress(href) !== null
  const open = () => followNoteLink(href, noFile)
  return (
    <AppText
      role="link"
      {...linkKeys(open)}
      aria-label={isSource ? `Source ${number}` : undefined}
      onPress={open}
      style={[
        { color: accent },
        isSource ? [styles.source, { backgroundColor: accentSoft }] : styles.link,
      ]}
    >
      {/* The first space is a non-breaking one. */}
      {isSource ? `\u202f${number}\u2009` : <AnswerInline words={children} />}
    </AppText>
  )
}

/** Answers have no links to files, only to notes and web pages. */
const noFile = () => {}

const styles = StyleSheet.create({
  strong: { fontFamily: families.sansSemiBold },
  em: { fontFamily: families.sansItalic },
  del: { textDecorationLine: 'line-through' },
  underline: { textDecorationLine: 'underline' },
  highlight: { fontFamily: families.sansSemiBold },
  code: { fontFamily: 'Courier' },
  link: { textDecorationLine: 'underline' },
  source: { fontFamily: families.sansSemiBold, fontSize: 12, borderRadius: 4 },
})
