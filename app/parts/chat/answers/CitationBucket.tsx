import { citationSourcesLabel } from '@fendles/core/chat/citations'
import type { ChatCitation } from '@fendles/core/wire/chatStream'
import { AppText } from '@fendles/design'
import { CaretDownIcon, CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { CitationCard } from './CitationCard'

type Props = {
  citations: readonly ChatCitation[]
  /** Shown at the end of the line that opens the list. */
  children: ReactNode
}

export function CitationBucket({ citations, children }: Props) {
  const { secondary } = useTheme().color
  const [isOpen, setIsOpen] = useState(false)
  const label = citationSourcesLabel(citations.length)
  const Caret = isOpen ? CaretDownIcon : CaretRightIcon
  return (
    <View style={styles.bucket}>
      <View style={styles.line}>
        <PlainPressable
          target="glyph"
          aria-label={`${isOpen ? 'Hide' : 'Show'} ${label}`}
          aria-expanded={isOpen}
          onPress={() => setIsOpen(!isOpen)}
          style={styles.toggle}
        >
          <Caret color={secondary} size={icon.caret} />
          <AppText type="footnote" color={secondary}>
            {label}
          </AppText>
        </PlainPressable>
        {children}
      </View>
      {isOpen &&
        citations.map((citation) => <CitationCard key={citation.itemId} citation={citation} />)}
    </View>
  )
}

const styles = StyleSheet.create({
  bucket: { gap: space.s2 },
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: space.s4 },
  toggle: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
})
