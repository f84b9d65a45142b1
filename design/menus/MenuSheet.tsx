import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useCloseBeforePage } from '../layers/closeBeforePage'
import { Row } from '../lists/Row'
import { AppSheet } from '../sheets/AppSheet'
import { SheetShell } from '../sheets/SheetShell'
import { useTheme } from '../theme/useTheme'
import { layout, space } from '../tokens'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'
import type { MenuContent } from './showChoiceMenu'

type Props = {
  menu: MenuContent
  /** Called when the sheet has closed, with the index of the chosen option or the menu's cancel index. */
  onGone(answer: number): void
}

/** Opens as soon as it is rendered. */
export function MenuSheet({ menu, onGone }: Props) {
  const { title, message, options, destructiveButtonIndex, cancelButtonIndex, onClosing } = menu
  const { color } = useTheme()
  const [isOpen, setIsOpen] = useState(true)
  // The first answer counts, even if something else closes the menu right after an option was chosen.
  const answer = useRef<number>(undefined)
  const closeWith = (index: number) => {
    if (answer.current === undefined) {
      answer.current = index
      onClosing(index)
    }
    setIsOpen(false)
  }
  useCloseBeforePage(isOpen, () => closeWith(cancelButtonIndex))
  return (
    <AppSheet
      visible={isOpen}
      onClose={() => closeWith(cancelButtonIndex)}
      onDismissed={() => onGone(answer.current ?? cancelButtonIndex)}
      hideHandle
    >
      <SheetShell label={title || message || 'Menu'}>
        <View style={styles.body}>
          {(title || message) && (
            <View style={styles.texts}>
              {title && (
                <AppText role="heading" style={[styles.title, { color: color.ink }]}>
                  {title}
                </AppText>
              )}
              {message && (
                <AppText style={[styles.message, { color: color.secondary }]}>{message}</AppText>
              )}
            </View>
          )}
          {options.map((label, index) => (
            <Row
              // biome-ignore lint/suspicious/noArrayIndexKey: an open menu doesn't change, and labels may repeat.
              key={index}
              title={label}
              titleColor={destructiveButtonIndex.includes(index) ? color.danger : undefined}
              wholeTitle
              onPress={() => closeWith(index)}
              last={index === options.length - 1}
            />
          ))}
        </View>
      </SheetShell>
    </AppSheet>
  )
}

const styles = StyleSheet.create({
  body: { paddingTop: space.s3 },
  texts: { paddingHorizontal: layout.gutter, paddingVertical: space.s3, gap: space.s1 },
  title: { fontFamily: families.sansSemiBold, fontSize: 15, lineHeight: 20 },
  message: { fontFamily: families.sans, fontSize: 14, lineHeight: 20 },
})
